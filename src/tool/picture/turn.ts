import { onBeforeUnmount } from "vue";
import { clearScreen, isTurned, resizeScreen as turnScreen } from "../../ui/turn.ts";
import { useCarStore } from "../stores.ts";

export { clearScreen, isTurned };

/** Shows the page in landscape, unless the host has done that already. */
export function resizeScreen() {
  if (!["3", "4"].includes(useCarStore().launchVersion)) turnScreen();
}

/** `resizeScreen` and `clearScreen` for a page: its turn is undone before the next page sets itself up. */
export function useTurn() {
  onBeforeUnmount(clearScreen);
  return { resizeScreen, clearScreen, isTurned };
}

type Target = string | Element | null | undefined;

/** The box of an element on the screen; one that isn't there has no size. */
export function getDivWH(target: Target) {
  const element = typeof target === "string" ? document.querySelector(target) : target;
  const { width = 0, height = 0 } = element?.getBoundingClientRect() ?? {};
  return { width, height };
}

/** The box of an element as the page has laid it out, before any turn: the size for its canvas. */
export function getLayoutWH(target: Target) {
  const { width, height } = getDivWH(target);
  return isTurned.value ? { width: height, height: width } : { width, height };
}

/** Where a finger or the mouse is on a canvas, in the pixels of `getLayoutWH`. It may be outside. */
export function getTouchCoordinates(event: TouchEvent | MouseEvent, canvas: Element) {
  const { clientX = 0, clientY = 0 } = ("touches" in event ? event.touches[0] : event) ?? {};
  const { left, top, width } = canvas.getBoundingClientRect();
  return isTurned.value ? { x: clientY - top, y: width - (clientX - left) } : { x: clientX - left, y: clientY - top };
}
