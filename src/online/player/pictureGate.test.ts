/*
 * Plays a camera and a decoder against the picture gate on a simulated clock. `take` writes the
 * time of coming into a picture's data, the gate's callback reads it back into `inDecoder`, and
 * `decode` removes the oldest and tells the gate. The tests then count what the decoder got, or
 * limit how long pictures waited. The gate and both records begin anew before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { H265 } from "../../protocol/recorder/transfer.ts";
import { createPictureGate } from "./pictureGate.ts";

let gate: ReturnType<typeof createPictureGate>;
/** When each picture came that the decoder has, and how many it has got in all. */
let inDecoder: number[];
let got: number;

beforeEach(() => {
  vi.useFakeTimers();
  inDecoder = [];
  got = 0;
  gate = createPictureGate(({ data }) => {
    inDecoder.push(Number(new TextDecoder().decode(data)));
    got++;
  });
});

function take(isKey: boolean, isPaused = false) {
  gate.take({ payloadType: H265, isKey, time: 0, data: new TextEncoder().encode(`${Date.now()}`) }, isPaused);
}

/** A key frame and the pictures after it. */
function come(count: number, ms: number) {
  for (let index = 0; index < count; index++) {
    vi.advanceTimersByTime(ms);
    take(index === 0);
  }
}

/** The decoder gives its oldest picture: how long ago that came. */
function decode() {
  const wait = Date.now() - (inDecoder.shift() ?? 0);
  gate.decoded();
  return wait;
}

function decodeAll() {
  // Each decoded picture makes the gate hand over the next, so this loop also empties what waits
  // in the gate.
  while (inDecoder.length > 0) decode();
}

test("what comes while the decoder starts, or at once after a stall, is all decoded", () => {
  take(false);
  // A stream can't begin without a key frame, so this picture is dropped.
  expect(got).toBe(0);
  come(250, 40);
  decodeAll();
  expect(got).toBe(250);
  vi.advanceTimersByTime(3000);
  // Three seconds of pictures at once, after a silence with nothing waiting: that counts as a
  // stall, which gives the decoder time to catch up.
  come(75, 0);
  decodeAll();
  expect(got).toBe(325);
});

test("a decoder that is only a little faster than the camera catches up with a slow start, and with a stall", () => {
  come(75, 40);
  const decoder = setInterval(() => inDecoder.length > 0 && decode(), 20);
  const goOn = (count: number, ms: number) => {
    for (let index = 0; index < count; index++) {
      vi.advanceTimersByTime(ms);
      take(false);
    }
  };
  goOn(100, 40);
  vi.advanceTimersByTime(3000);
  goOn(75, 0);
  goOn(100, 40);
  clearInterval(decoder);
  // 75 + 100 + 75 + 100. No key frame follows the first picture, so a single skip would have ended
  // the count.
  expect(got).toBe(350);
});

test.each([
  [12, 1],
  [12, 4],
  [30, 1],
  [30, 4],
])("a slow phone stays close: %i pictures a second, a key frame every %i s", (perSecond, keyEvery) => {
  come(1, 0);
  decodeAll();
  const waits: number[] = [];
  // Fewer than 7 pictures a second are decoded while 12 or 30 come, so the gate has to skip again
  // and again.
  const decoder = setInterval(() => inDecoder.length > 0 && waits.push(decode()), 150);
  while (waits.length < 500) come(perSecond * keyEvery, 1000 / perSecond);
  clearInterval(decoder);
  // Once it has had its time to catch up: a second, and the time for those that the decoder gets ahead.
  expect(Math.max(...waits.slice(100))).toBeLessThan(2200);
});

test("a page that is busy for more than a second again and again stays close too", () => {
  const waits: number[] = [];
  const decoder = setInterval(() => inDecoder.length > 0 && waits.push(decode()), 100);
  for (let second = 0; second < 60; second += 1.2) {
    vi.advanceTimersByTime(1200);
    // These come after more than a second of silence, but others still wait in the gate. If that
    // counted as a stall, each round would prolong the time to catch up and nothing would be
    // skipped.
    come(30, 0);
  }
  clearInterval(decoder);
  expect(Math.max(...waits.slice(100))).toBeLessThan(2200);
});

test("a quick decoder that is held up for a second leaves out nothing", () => {
  let decoder = setInterval(decodeAll, 10);
  come(125, 40);
  clearInterval(decoder);
  come(20, 40);
  // This key frame finds pictures that have waited 600 ms, more than the 300 ms that allow a skip.
  // Nothing is left out, because the gate was empty less than 2 s ago.
  come(5, 40);
  decoder = setInterval(decodeAll, 10);
  come(50, 40);
  clearInterval(decoder);
  expect(got).toBe(200);
});

test("where the decoder is a little slower than the camera, the picture never stands still", () => {
  let shown = 0;
  let longest = 0;
  const decoder = setInterval(() => {
    if (inDecoder.length === 0) return;
    decode();
    // `shown` is 0 until the first picture, so the start isn't measured as a gap.
    if (shown) longest = Math.max(longest, Date.now() - shown);
    shown = Date.now();
  }, 50);
  for (let count = 0; count < 20; count++) come(50, 40);
  clearInterval(decoder);
  expect(longest).toBeLessThan(200);
});

test("a decoder that has lost what it was given gets the next pictures", () => {
  come(1, 0);
  decodeAll();
  come(10, 0);
  // Six pictures vanish without a call of `decoded`, so the gate believes the decoder full. After
  // a second without activity it counts it as empty and goes on.
  inDecoder = [];
  const decoder = setInterval(decodeAll, 10);
  come(50, 40);
  expect(got).toBe(61);
  clearInterval(decoder);
});

test("after a pause the picture goes on with what has come since the last key frame", () => {
  const decoder = setInterval(decodeAll, 10);
  come(50, 40);
  const pause = (count: number, hasKey: boolean) => {
    for (let index = 0; index < count; index++) {
      vi.advanceTimersByTime(40);
      take(hasKey && index === 0, true);
    }
  };
  pause(20, false);
  pause(75, true);
  pause(50, true);
  // Nothing is handed over during the pause. Each key frame in it clears what waited before, so
  // only the last 50 pictures remain for the moment it ends.
  expect(got).toBe(50);
  for (let index = 0; index < 10; index++) {
    vi.advanceTimersByTime(40);
    take(false);
  }
  vi.advanceTimersByTime(100);
  expect(got).toBe(50 + 50 + 10);
  clearInterval(decoder);
});
