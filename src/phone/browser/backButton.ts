/**
 * Makes the browser's back button the phone's back key. The button leads from the upper of two history entries to the
 * lower one, and the application returns to the upper one at once; so neither the number of open pages nor anything
 * that happens to them can get out of step with the history. `pressed` gives false when there is nothing to go back to:
 * then the next press leaves the application, unless the user touches it before. An address whose "#" part
 * was changed by hand makes a new entry, which `opened` hears of.
 */
export function watchBackButton(pressed: () => boolean, opened: (address: string) => void) {
  function makeEntries() {
    // The start query goes out of the address: it may hold a password, and a reload opens the first page.
    history.replaceState("lower", "", "/");
    history.pushState("upper", "");
  }
  if (history.state !== "upper") makeEntries();
  window.addEventListener("popstate", () => {
    if (history.state === "upper") return;
    const address = location.hash.slice(1);
    if (address) {
      makeEntries();
      opened(address);
    } else if (pressed()) history.forward();
    else window.addEventListener("pointerdown", () => history.forward(), { once: true });
  });
}
