/** Vant's rows, boxes, switches and tabs: Tab reaches them, but they answer to taps only. */
const tappedOnly = ["button", "checkbox", "radio", "switch", "tab"].map((role) => `:is(div, li)[role=${role}]`).join();

/** Lets Enter and the space bar press what has the focus, as they press a button of the browser's own. */
export function installKeyboard() {
  addEventListener("keydown", (event) => {
    const { key, target, repeat, defaultPrevented } = event;
    if (defaultPrevented || (key !== "Enter" && key !== " ")) return;
    if (!(target instanceof HTMLElement) || !target.matches(tappedOnly)) return;
    event.preventDefault();
    if (!repeat) target.click();
  });
}
