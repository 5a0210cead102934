import { expect, test, vi } from "vitest";
import { createPictureGate } from "./pictureGate.ts";

test("a decoder that falls behind goes on at a key frame, also when it has lost what it was given", () => {
  vi.useFakeTimers();
  const gate = createPictureGate();
  /** How many of a key frame and the 24 pictures after it are decoded. */
  const second = (isDrawn: boolean) =>
    Array.from({ length: 25 }, (_, index) => index === 0).filter((isKey) => {
      vi.advanceTimersByTime(40);
      const isAdmitted = gate.admits(isKey, false);
      if (isAdmitted && isDrawn) gate.decoded();
      return isAdmitted;
    }).length;
  expect(gate.admits(false, false)).toBe(false);
  expect([second(true), second(false), second(true)]).toEqual([25, 12, 25]);
  expect([gate.admits(false, true), gate.admits(false, false), gate.admits(true, false)]).toEqual([false, false, true]);
});
