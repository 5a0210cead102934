/** Vant's rows, boxes, switches and tabs: Tab reaches them, but they answer to taps only. */
const tappedOnly = ["button", "checkbox", "radio", "switch", "tab"].map((role) => `:is(div, li)[role=${role}]`).join();
/** So soon after the focus has moved, a key was meant for what had it before, in ms. */
const SOON = 500;

declare global {
  interface Window {
    /** When the focus last moved by itself. */
    lastFocus?: number;
  }
}

/** Whether a key is only held, or would press what has come up so recently that nobody can have read it. */
function isSlip({ key, target, repeat, timeStamp }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLElement) || target.matches("textarea")) return false;
  if (key !== "Enter" && !(key === " " && target.matches(`button, ${tappedOnly}`))) return false;
  return repeat || (!target.matches("input") && timeStamp - Number(window.lastFocus) < SOON);
}

/** Lets Enter and the space bar press what has the focus, as they press a button of the browser's own. */
export function installKeyboard() {
  /** Whoever moves the focus with the Tab key knows what has it now. */
  let isTab = false;
  addEventListener("focusin", () => {
    if (!isTab) window.lastFocus = performance.now();
  });
  function guard(event: KeyboardEvent) {
    if (event.key === "Tab") {
      isTab = true;
      setTimeout(() => {
        isTab = false;
      });
    }
    if (!isSlip(event)) return;
    event.stopImmediatePropagation();
    event.preventDefault();
  }
  addEventListener("keydown", guard, { capture: true });
  addEventListener("keydown", (event) => {
    const { key, target, defaultPrevented } = event;
    if (defaultPrevented || (key !== "Enter" && key !== " ")) return;
    if (!(target instanceof HTMLElement) || !target.matches(tappedOnly)) return;
    event.preventDefault();
    target.click();
  });
}
