/*
 * Checks the late gate by simulating a decoder that works through a line of packets, with the
 * clock faked. `decode` plays a minute of one stream and moves the time on by what each picture
 * costs; the later tests set age and time by hand to reach single branches. Every test starts with
 * a new gate, since it remembers each slot's state between calls.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { H264 } from "../../protocol/recorder/transfer.ts";
import { createLateGate } from "./lateGate.ts";

/**
 * A start code, then the H.264 header byte, whose low five bits are the unit's type: 5 is a slice
 * of a key frame, 1 one of another picture, 7 a sequence parameter set.
 */
const unit = (type: number) => Uint8Array.of(0, 0, 0, 1, type, 0x80);
const key = unit(5);
const next = unit(1);
const parameters = unit(7);

let passes: ReturnType<typeof createLateGate>;
beforeEach(() => {
  vi.useFakeTimers();
  passes = createLateGate();
});

interface Stream {
  /** In seconds; Infinity is a stream with a key frame at its beginning only. */
  keyEvery: number;
  /** What the decoder takes for a picture, in ms. */
  cost: number;
  /** For how long the decoder does nothing after ten seconds, in ms. */
  stall?: number;
}

/** A minute of 25 pictures a second that wait in line: those that were decoded, and how old each was. */
function decode({ keyEvery, cost, stall = 0 }: Stream) {
  const decoded: { index: number; isKey: boolean; age: number }[] = [];
  let now = 0;
  for (let index = 0; index < 1500; index++) {
    const cameAt = index * 40;
    // With Infinity the remainder is the index itself, so only picture 0 is a key frame.
    const isKey = index % (keyEvery * 25) === 0;
    if (index === 250) now += stall;
    // The decoder is either still behind or idle until the next picture comes.
    now = Math.max(now, cameAt);
    vi.setSystemTime(now);
    // A picture left out costs no time, which is how the line gets shorter.
    if (!passes({ d: isKey ? key : next, type: H264, ch: 0, cameAt })) continue;
    decoded.push({ index, isKey, age: now - cameAt });
    now += cost;
  }
  return decoded;
}

// A backlog is fine while it shrinks fast enough. In the last case the age falls by 20 ms a
// picture, from 4980 to 3960 ms after 51 of them, which is more than the 500 ms that the gate asks
// for.
test.each([
  ["a fast decoder", { keyEvery: 2, cost: 10 }],
  ["one that has stood still for three seconds", { keyEvery: 2, cost: 10, stall: 3000 }],
  ["one of half the speed that has stood still for five", { keyEvery: 2, cost: 20, stall: 5000 }],
])("%s gets every picture", (_, stream) => {
  expect(decode(stream)).toHaveLength(1500);
});

test.each([1, 4])("a slow one stays close to the camera and goes on at key frames, with one every %i s", (keyEvery) => {
  // Each decoded picture adds 60 ms of age: number 26 is the first late one with 1560 ms, and at
  // number 37, with 2220 ms, the first gap opens.
  const decoded = decode({ keyEvery, cost: 100 });
  expect(Math.max(...decoded.map(({ age }) => age))).toBeLessThan(2700);
  const afterGaps = decoded.filter(({ index }, place) => place > 0 && decoded[place - 1]?.index !== index - 1);
  expect(afterGaps.length).toBeGreaterThan(5);
  expect(afterGaps.every(({ isKey }) => isKey)).toBe(true);
});

test("while pictures are left out parameter sets and key frames pass, and another slot isn't held up", () => {
  const late = { type: H264, ch: 0, cameAt: Date.now() - 5000 };
  // The first late packet only starts the time for catching up, so it still passes.
  expect(passes({ ...late, d: next })).toBe(true);
  vi.advanceTimersByTime(1100);
  expect([key, next, parameters].map((d) => passes({ ...late, d }))).toEqual([true, false, true]);
  expect(passes({ ...late, d: next, ch: 1 })).toBe(true);
  // Being in time again isn't enough: the pictures in between are missing, so only a key frame
  // ends the gap.
  expect(passes({ ...late, d: next, cameAt: Date.now() })).toBe(false);
  expect(passes({ ...late, d: key, cameAt: Date.now() })).toBe(true);
});

test("a gap ends after ten seconds with a late key frame too, but not between key frames that have come", () => {
  const passesAfter = (ms: number, d: Uint8Array, age = 5000) => {
    vi.advanceTimersByTime(ms);
    return passes({ d, type: H264, ch: 0, cameAt: Date.now() - age });
  };
  // The key frame comes 9000 ms into the gap: it passes, but the gap stays open.
  expect([passesAfter(0, next), passesAfter(1100, next), passesAfter(9000, key)]).toEqual([true, false, true]);
  expect([passesAfter(1100, next, 0), passesAfter(0, key), passesAfter(0, next)]).toEqual([false, true, true]);
  // The late key frame ends this gap after 10,100 ms and also restarts the time for catching up,
  // or the picture right after it would open the next gap.
  expect([passesAfter(1100, next), passesAfter(10_100, key), passesAfter(0, next)]).toEqual([false, true, true]);
});

test("a stream without further key frames doesn't stop for good", () => {
  const decoded = decode({ keyEvery: Number.POSITIVE_INFINITY, cost: 100 });
  // The first gap opens at 3700 ms and ends without a key frame at picture 343, which comes at
  // 13,720 ms. Later gaps end the same way.
  expect(decoded.at(-1)?.index).toBeGreaterThan(1100);
});
