/*
 * Switches `hoverShow` on the windows and hides the bars again after 4000 ms, with one timer that
 * every new touch cancels.
 */
import type { Ref } from "vue";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import type { LiveSlot } from "./channels.ts";

const SHOW_TIME = 4000;

/** The windows' toolbars show under a finger or the mouse, and a while longer. */
export function useToolbars(playList: Ref<LiveSlot[]>, later: DeviceTalk["later"]) {
  let cancelHiding = () => {};

  function show(isShown: (slot: LiveSlot) => boolean) {
    cancelHiding();
    for (const slot of playList.value) slot.hoverShow = isShown(slot);
  }

  function onTouchEnd() {
    cancelHiding();
    // A second end within the 4000 ms starts the time afresh.
    cancelHiding = later(SHOW_TIME, () => show(() => false));
  }

  return {
    onTouchAll() {
      show(() => true);
      onTouchEnd();
    },
    // Shows one bar and hides the others, with no timer until the touch ends.
    onTouchStart: (touched: LiveSlot) => show((slot) => slot === touched),
    onTouchEnd,
  };
}
