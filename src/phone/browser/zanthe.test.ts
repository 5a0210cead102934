/*
 * Checks with a fake AudioContext that both listening switches wake the speaker during the tap
 * itself, and that switching off neither creates nor resumes a context.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { CompanionLink } from "./companionLink.ts";
import { createZanthe } from "./zanthe.ts";

test("sound that is asked for begins within the tap, also after the browser has suspended it", async () => {
  const made: { state: string }[] = [];
  let isTapped = false;
  vi.stubGlobal(
    "AudioContext",
    class {
      state = "suspended";
      constructor() {
        made.push(this);
      }
      /**
       * An async body runs at once up to its first await, so a resume within the tap still sees
       * `isTapped` true; a later one leaves the context suspended.
       */
      async resume() {
        if (isTapped) this.state = "running";
      }
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const zanthe = createZanthe({} as CompanionLink);
  const stateAfter = (tap: () => void) => {
    for (const context of made) context.state = "suspended";
    isTapped = true;
    tap();
    isTapped = false;
    return made.map(({ state }) => state);
  };
  expect(stateAfter(() => zanthe.togglePlaybackAudio({ isOpenListen: false }))).toEqual([]);
  expect(stateAfter(() => zanthe.togglePlaybackAudio({ isOpenListen: true }))).toEqual(["running"]);
  expect(stateAfter(() => zanthe.toggleAudioService({ isOpenListen: false }, () => {}))).toEqual(["suspended"]);
  // Still one state in the list: both switches share one context.
  expect(stateAfter(() => zanthe.toggleAudioService({ ch: 1, isOpenListen: true }, () => {}))).toEqual(["running"]);
});
