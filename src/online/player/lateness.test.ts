/*
 * Runs `createLateness` on a simulated clock, with made-up picture times. One test counts how many
 * new connections are asked for in ten minutes and holds the number between two bounds. The other
 * lets the page catch up after a stall and expects no request.
 */
import { expect, test, vi } from "vitest";
import { createLateness } from "./lateness.ts";

const MINUTE = 60_000;

/**
 * The number becomes the bytes of the key frame, so equal numbers make frames that count as the
 * same one.
 */
const picture = (time: number, key?: number) => ({
  time,
  isKey: key !== undefined,
  data: new TextEncoder().encode(String(key)),
});

/** The last column is for a server whose connections begin with the same key frame again. */
test.each<[string, (now: number, connected: number) => number, least: number, most: number, key?: number]>([
  ["on time", (now) => now, 0, 0],
  ["without times", () => 0, 0, 0],
  [
    "whose clock stands still, jumps back and ends at 32 bits",
    (now) => (now - (now % 7000 < 2000 ? now % 7000 : 0)) % 25_000,
    0,
    0,
  ],
  ["on a page or a line of half the speed", (now, connected) => connected + (now - connected) / 2, 60, 70],
  ["on such a line, counted from 0 for each connection", (now, connected) => (now - connected) / 2, 60, 70],
  ["from a vehicle that is ever later itself", (now) => now / 2, 1, 14],
  ["from such a vehicle, counted from 0 for each connection", (now, connected) => (now - connected) / 2, 1, 14, 1],
])("new connections in ten minutes, for pictures %s", (_, timeAt, least, most, key) => {
  vi.useFakeTimers({ now: MINUTE });
  const lateness = createLateness();
  let connected = Date.now();
  let connections = 0;
  while (Date.now() < 11 * MINUTE) {
    vi.advanceTimersByTime(40);
    // The first picture of each connection is its key frame. Without a fixed `key` the time of
    // connecting makes its bytes differ each time.
    const isFirst = Date.now() === connected + 40;
    if (!lateness.isBehind(picture(timeAt(Date.now(), connected), isFirst ? (key ?? connected) : undefined))) continue;
    lateness.restart();
    connected = Date.now();
    connections++;
  }
  // At half speed the pictures are 3 s late after 6 s and must stay so for 3 s more: about 9 s for
  // each connection, some 66 in ten minutes.
  expect(connections).toBeGreaterThanOrEqual(least);
  expect(connections).toBeLessThanOrEqual(most);
});

test.each([
  ["soon", 10],
  ["slowly", 30],
])("a stall that is caught up with %s needs no new connection", (_, every) => {
  vi.useFakeTimers();
  const lateness = createLateness();
  let time = 0;
  const come = (count: number, every: number) =>
    Array.from({ length: count }, () => {
      vi.advanceTimersByTime(every);
      time += 40;
      return lateness.isBehind(picture(time));
    });
  // The stall leaves the page 7960 ms late. At 30 ms a picture regains 10 ms, so 796 of the 800
  // are needed; each 500 ms gained begins the wait for a new connection afresh.
  const told = [...come(50, 40), ...come(1, 8000), ...come(800, every), ...come(500, 40)];
  expect(told).not.toContain(true);
});
