import { toastTime } from "./dialogs.ts";

/**
 * Makes the browser's back button the phone's back key. The button leads from the upper of two history entries to the
 * lower one, and the application returns to the upper one at once; so neither the number of open pages nor anything
 * that happens to them can get out of step with the history. `pressed` gives false when there is nothing to go back to:
 * then the next press leaves the application, as long as that is told and the user hasn't touched it. An address whose
 * "#" part was changed by hand makes a new entry, which `opened` hears of. Above an upper one it isn't needed, and left
 * at once.
 */
export function watchBackButton(pressed: () => boolean, opened: (address: string) => void) {
  // The start query goes out of the address: it may hold a password, and a reload opens the first page.
  if (history.state !== "upper") history.replaceState("lower", "", "/");
  let entry = history.state;

  /** The button skips entries that a page has made before the user touched it, so the upper one waits for that. */
  function touched() {
    // Some keys, such as Escape, are no touch to a browser.
    if (navigator.userActivation?.isActive === false) return;
    for (const type of ["click", "keydown"]) window.removeEventListener(type, touched, true);
    if (entry !== "lower") return;
    entry = "upper";
    history.pushState(entry, "");
  }
  for (const type of ["click", "keydown"]) window.addEventListener(type, touched, true);

  let told: ReturnType<typeof setTimeout>;
  // The page below may be slow to come, and a step forward would keep the user here.
  window.addEventListener("beforeunload", () => clearTimeout(told));

  window.addEventListener("popstate", () => {
    if (!history.state) {
      const address = location.hash.slice(1);
      history.replaceState(entry === "upper" ? "above" : "upper", "", "/");
      if (address) opened(address);
    }
    entry = history.state;
    if (entry === "above") history.back();
    else if (entry === "upper") return;
    else if (pressed()) history.forward();
    else {
      const stay = () => {
        clearTimeout(told);
        window.removeEventListener("pointerdown", stay);
        history.forward();
      };
      told = setTimeout(stay, toastTime);
      window.addEventListener("pointerdown", stay);
    }
  });
}
