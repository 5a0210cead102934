import { reactive } from "vue";
import type { DeviceTalk } from "../kit/useDevicePage.ts";

/**
 * A field that takes no Chinese signs: when the user leaves it with some, it says so and is emptied a second later.
 * The error stays, and nothing may be saved, until the field is left without them.
 */
export function useNoChinese(page: DeviceTalk, message: () => string) {
  const state = reactive({
    error: "",
    check<Field extends string>(form: Record<Field, string>, field: Field) {
      const isChinese = /[\u4e00-\u9fa5\uf900-\ufa2d]/.test(form[field]);
      state.error = isChinese ? message() : "";
      if (isChinese) page.later(1000, () => Object.assign(form, { [field]: "" }));
    },
  });
  return state;
}
