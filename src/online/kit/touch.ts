import type { Directive } from "vue";
import { goBackOnePage } from "../host/history.ts";

/** In px. */
const SHORTEST_SWIPE = 40;

/** `v-touch="{ left, right }"`: swipes to the sides. Without `right`, that one goes back a page. */
export const touch: Directive<HTMLElement, { left?(): void; right?(): void } | undefined> = {
  beforeMount(element, { value = {} }) {
    let start: PointerEvent | undefined;
    element.style.touchAction = "pan-y";
    element.addEventListener("pointerdown", (event) => {
      start = event;
    });
    element.addEventListener("pointerup", ({ clientX, clientY }) => {
      if (!start) return;
      const [across, down] = [clientX - start.clientX, clientY - start.clientY];
      start = undefined;
      if (Math.abs(across) < Math.max(SHORTEST_SWIPE, Math.abs(down))) return;
      if (across < 0) value.left?.();
      else (value.right ?? goBackOnePage)();
    });
  },
};
