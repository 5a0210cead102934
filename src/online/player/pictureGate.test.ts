import { beforeEach, expect, test, vi } from "vitest";
import { createPictureGate } from "./pictureGate.ts";

let gate: ReturnType<typeof createPictureGate>;
/** When each picture came that the decoder still has. */
let inDecoder: number[];

beforeEach(() => {
  vi.useFakeTimers();
  gate = createPictureGate();
  inDecoder = [];
});

/** How many of a key frame and the pictures after it are let through. */
const come = (count: number, ms: number) =>
  Array.from({ length: count }, (_, index) => {
    vi.advanceTimersByTime(ms);
    const isAdmitted = gate.admits(index === 0, false);
    if (isAdmitted) inDecoder.push(Date.now());
    return isAdmitted;
  }).filter(Boolean).length;

/** Gives how long the oldest picture has waited. */
function decode() {
  gate.decoded();
  return Date.now() - (inDecoder.shift() ?? 0);
}

test("what comes while the decoder starts, or at once after a stall, is all decoded", () => {
  expect(gate.admits(false, false)).toBe(false);
  expect([come(250, 40), come(1, 40)]).toEqual([250, 0]);
  while (inDecoder.length > 0) decode();
  vi.advanceTimersByTime(3000);
  expect([come(75, 0), come(20, 40)]).toEqual([75, 20]);
});

test.each([
  [12, 1],
  [12, 4],
  [30, 1],
  [30, 4],
])("a slow phone skips to key frames: %i pictures a second, a key frame every %i s", (perSecond, keyEvery) => {
  come(1, 0);
  decode();
  const waits: number[] = [];
  const decoder = setInterval(() => inDecoder.length > 0 && waits.push(decode()), 150);
  while (waits.length < 500) come(perSecond * keyEvery, 1000 / perSecond);
  clearInterval(decoder);
  // The oldest has waited for a second when the gate closes, and those behind it are still decoded.
  expect(Math.max(...waits)).toBeLessThan(5000);
});

test("a decoder that has lost what it was given goes on at a key frame, as does a picture after a pause", () => {
  come(1, 0);
  decode();
  expect([come(100, 40), come(1, 40)]).toEqual([26, 1]);
  expect([gate.admits(false, true), gate.admits(false, false), gate.admits(true, false)]).toEqual([false, false, true]);
});
