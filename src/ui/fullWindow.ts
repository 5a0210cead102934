import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from "vue";
import { insidePage } from "./phone.ts";

const askers = new Set<object>();

/** On a screen that is wider than a phone, this page gets all of its width for as long as anyone here asks for it. */
export function askForWindow(asker: object, needsIt: boolean) {
  if (needsIt) askers.add(asker);
  else askers.delete(asker);
  insidePage.fillWindow(askers.size > 0);
}

/** For a page that is better for being wide. */
export function useFullWindow() {
  const page = {};
  const enter = () => askForWindow(page, true);
  const leave = () => askForWindow(page, false);
  onMounted(enter);
  onActivated(enter);
  onDeactivated(leave);
  onBeforeUnmount(leave);
}
