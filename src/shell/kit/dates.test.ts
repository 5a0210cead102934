/*
 * Checks the time helpers on a date of single digits, which shows the padding, and under mocked
 * UTC offsets; clock and spies are restored after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { convertDateFormat, formatTime, getNowTimeDate, getTimeZone } from "./dates.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("Times change between the phone's form and the recorder's", () => {
  const date = new Date(2026, 0, 8, 9, 5, 3);
  expect(formatTime(date)).toBe("2026-01-08 09:05:03");
  expect(formatTime(date, "YY-MM-DD-HH-mm-ss")).toBe("26-01-08-09-05-03");
  expect(convertDateFormat("26-1-8-9-5-3")).toBe("2026-01-08 09:05:03");
  vi.useFakeTimers({ now: date });
  expect(getNowTimeDate()).toEqual({ start: "2026-01-08 00:00:00", end: "2026-01-08 09:05:03" });
});

// The offset is UTC minus local time, so 300 means UTC-5 and -180 means UTC+3.
test.each([
  [300, "-"],
  [0, "+"],
  [-180, "+"],
])("An offset of %i minutes to UTC is %s", (offset, sign) => {
  vi.spyOn(Date.prototype, "getTimezoneOffset").mockReturnValue(offset);
  expect(getTimeZone()).toBe(sign);
});
