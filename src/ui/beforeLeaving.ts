/** In ms. A window that is still there after it stays, or waits for a slow address. */
const LONGEST_LEAVING = 3000;

/**
 * In Firefox, runs `end` when the window is about to be closed or to show another page: it has closed all connections by
 * the time of "pagehide". Where the window stays, because the user was asked or the address brought no page, what `end`
 * gives runs. Other browsers need none of it, so whoever uses it listens to "pagehide" too. Gives the function that stops
 * listening.
 */
export function beforeLeaving(end: () => () => void) {
  const resumes: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function leave() {
    if (!navigator.userAgent.includes("Firefox/")) return;
    resumes.push(end());
    clearTimeout(timer);
    timer = setTimeout(() => {
      for (const resume of resumes.splice(0)) resume();
    }, LONGEST_LEAVING);
  }

  addEventListener("beforeunload", leave);
  return () => {
    clearTimeout(timer);
    removeEventListener("beforeunload", leave);
  };
}
