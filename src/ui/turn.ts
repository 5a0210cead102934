import { readonly, ref } from "vue";
import { askForWindow } from "./fullWindow.ts";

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
  askForWindow(turned, true);
  window.onresize = followWindow;
  followWindow();
}

export function clearScreen() {
  window.onresize = null;
  askForWindow(turned, false);
  turned.value = false;
  document.body.removeAttribute("style");
}
