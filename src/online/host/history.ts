import { createMemoryHistory, type RouterHistory } from "vue-router";
import { closeTopmost } from "../../ui/backKey.ts";

let history: RouterHistory | undefined;
let depth = 0;

/** Kept in memory: entries that a frame adds to the browser's history would take those of the phone's back key. */
export function createPageHistory(): RouterHistory {
  const own = createMemoryHistory();
  const { push, go } = own;
  history = own;
  depth = 0;
  own.push = (...entry) => {
    depth++;
    push(...entry);
  };
  own.go = (delta, ...rest) => {
    depth = Math.max(0, depth + delta);
    go.call(own, delta, ...rest);
  };
  return own;
}

/** Whether another page of this application lies under the open one. */
export const canGoBack = () => depth > 0;

export function goToFirstPage() {
  if (canGoBack()) history?.go(-depth);
}

/** False on the first page. The shell calls this for the phone's back key, before it closes the application. */
export function goBackOnePage(): boolean {
  if (closeTopmost()) return true;
  if (!canGoBack()) return false;
  history?.go(-1);
  return true;
}
Object.assign(globalThis, { goBackOnePage });
