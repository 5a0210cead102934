import { PATIENCE } from "../../protocol/recorder/ledger.ts";
import { onLogin } from "./postAN.ts";

/** Runs something after some time in ms, unless the returned function is called. */
export type Timer = (ms: number, run: () => void) => () => void;

/** As `later`, for an answer: counted from when queries leave, which on a platform wait for the login. */
export function sinceAsked(later: Timer): Timer {
  return (ms, run) => {
    const forget = onLogin(() => {
      stop();
      stop = later(ms, run);
    });
    let stop = later(forget ? ms + PATIENCE : ms, () => {
      forget?.();
      run();
    });
    return () => {
      forget?.();
      stop();
    };
  };
}
