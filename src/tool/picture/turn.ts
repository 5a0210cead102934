import { onBeforeUnmount, readonly, ref } from "vue";
import { insidePage } from "../../ui/insidePage.ts";
import { useCarStore } from "../stores.ts";
import type { Point } from "./geometry.ts";

const turned = ref(false);
/** Whether the page lies on its side now. In a window that is wider than high it never does. */
export const isTurned = readonly(turned);

function followWindow() {
  const { innerWidth: width, innerHeight: height } = window;
  turned.value = width < height;
  document.body.style.cssText = turned.value
    ? `width: ${height}px; height: ${width}px; transform: rotate(90deg); transform-origin: ${width / 2}px ${width / 2}px`
    : `width: ${width}px; height: ${height}px; transform: rotate(0deg); transform-origin: 0 0`;
}

/** Shows the page in landscape: the body takes the whole window, a quarter turned where that stands upright. */
export function resizeScreen() {
  if (["3", "4"].includes(useCarStore().launchVersion)) return;
  insidePage.fillWindow(true);
  window.onresize = followWindow;
  followWindow();
}

export function clearScreen() {
  window.onresize = null;
  insidePage.fillWindow(false);
  turned.value = false;
  document.body.removeAttribute("style");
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
  return turned.value ? { width: height, height: width } : { width, height };
}

/** Where a finger or the mouse is on a canvas, in the pixels of `getLayoutWH`. It may be outside. */
export function getTouchCoordinates(event: TouchEvent | MouseEvent, canvas: Element): Point {
  const { clientX = 0, clientY = 0 } = ("touches" in event ? event.touches[0] : event) ?? {};
  const { left, top, width } = canvas.getBoundingClientRect();
  return turned.value ? { x: clientY - top, y: width - (clientX - left) } : { x: clientX - left, y: clientY - top };
}
