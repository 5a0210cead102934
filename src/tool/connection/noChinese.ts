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
      const refused = form[field];
      const isChinese = /[\u4e00-\u9fa5\uf900-\ufa2d]/.test(refused);
      state.error = isChinese ? message() : "";
      if (!isChinese) return;
      page.later(1000, () => {
        // The user may have begun to correct it.
        if (form[field] === refused) Object.assign(form, { [field]: "" });
      });
    },
  });
  return state;
}
