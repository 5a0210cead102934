/*
 * Checks the change of time texts between forms with and without leading zeros, and the turning of
 * picker wheels to a time.
 */
import { expect, test } from "vitest";
import { formatTime, getTimePosition } from "./timeText.ts";

test("times change between the recorder's form and the pickers'", () => {
  expect(formatTime("HH:MM:SS", "8:5:0")).toBe("08:05:00");
  expect(formatTime("H:M:S", "08:05:00")).toBe("8:5:0");
  expect(formatTime("HH:MM", "8:5")).toBe("08:05");
  expect(formatTime("H:M", "08:00:30")).toBe("8:0");
});

// The wheel lacks "61" and gets -1; the third has no part and keeps its 0.
test("the wheels turn to a time as far as they have its parts", () => {
  const wheels = [7, 8, 9].map(() => ({ values: ["00", "08"], defaultIndex: 0 }));
  getTimePosition("08:61", wheels);
  expect(wheels.map((wheel) => wheel.defaultIndex)).toEqual([1, -1, 0]);
});
