import { computed, ref } from "vue";
import { isNear } from "../../ui/nearTap.ts";
import { useTurn } from "../picture/turn.ts";

const DOUBLE_TAP_TIME = 500;

/** The grid ("origin"), one window enlarged ("verticle"), or one window in landscape over the screen ("horizon"). */
export function useLayout() {
  const { resizeScreen, clearScreen } = useTurn();
  /** The selected window, which the enlarged layouts show. */
  const thisActive = ref(-1);
  const isHorizonFull = ref(false);
  /** In landscape it only tells where the way back leads. */
  const isVerticalFull = ref(false);
  const fullStr = computed(() => (isHorizonFull.value ? "horizon" : isVerticalFull.value ? "verticle" : "origin"));
  let lastClickTime = 0;
  let lastClick: MouseEvent | undefined;

  function toggleLandscape() {
    isHorizonFull.value = !isHorizonFull.value;
    if (isHorizonFull.value) resizeScreen();
    else clearScreen();
  }

  function tap(index: number, event: MouseEvent) {
    const now = Date.now();
    if (now - lastClickTime < DOUBLE_TAP_TIME && isNear(lastClick, event)) isVerticalFull.value = !isVerticalFull.value;
    else [lastClickTime, lastClick] = [now, event];
    thisActive.value = index;
  }

  function reset() {
    thisActive.value = -1;
    isHorizonFull.value = false;
    isVerticalFull.value = false;
    lastClickTime = 0;
    clearScreen();
  }

  return { thisActive, fullStr, toggleLandscape, tap, reset };
}
