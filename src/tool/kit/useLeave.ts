import { showLoadingToast } from "vant";
import { useTimers } from "../../ui/useTimers.ts";
import { whenTold } from "../host/saves.ts";

/** How long the result of a last Save stays in sight. */
const RESULT_TIME = 1200;

/**
 * Gives the function for the return control of a page that ends by `go`. A Save that is under way ends first, as its
 * result couldn't be told any more. After a failure the page stays, with all that the user has set. Who taps again
 * leaves at once.
 */
export function useLeave(go: () => void) {
  const { later } = useTimers();
  let isWaiting = false;

  return async () => {
    let told = isWaiting ? undefined : whenTold();
    if (!told) return go();
    isWaiting = true;
    showLoadingToast({ duration: 0 });
    let isTaken = true;
    // The result of one setting may send the next.
    for (; told && isTaken; told = whenTold()) isTaken = await told;
    if (isTaken) later(RESULT_TIME, go);
    else isWaiting = false;
  };
}
