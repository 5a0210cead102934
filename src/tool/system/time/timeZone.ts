// No application imports this.

import { pad } from "../../kit/numbers.ts";
import { daysInMonth } from "../../kit/timeText.ts";

export type WallTime = Record<"year" | "month" | "day" | "hour" | "minute" | "second", number>;

/** What the clocks in UTC+N show at a local time of the phone, given as "YYYY-MM-DD HH:mm:ss". */
export function convertToUTCPLusNTime(localTime: string, zone: number, asText?: false): WallTime;
export function convertToUTCPLusNTime(localTime: string, zone: number, asText: true): string;
export function convertToUTCPLusNTime(localTime: string, zone: number, asText = false): WallTime | string {
  if (!Number.isInteger(zone) || zone < 0 || zone > 14)
    throw new RangeError("The target zone must be a whole number from 0 to 14, standing for UTC+0 to UTC+14");
  const shifted = new Date(readLocal(localTime).getTime() + zone * 3_600_000);
  const time = {
    year: shifted.getUTCFullYear(),
    month: shifted.getUTCMonth() + 1,
    day: shifted.getUTCDate(),
    hour: shifted.getUTCHours(),
    minute: shifted.getUTCMinutes(),
    second: shifted.getUTCSeconds(),
  };
  if (!asText) return time;
  const [, month, day, ...clock] = Object.values(time).map((part) => pad(part, 2));
  return `${time.year}-${month}-${day} ${clock.join(":")}`;
}

function readLocal(text: string): Date {
  const match = /^(\d{4})-(\d\d)-(\d\d) (\d\d):(\d\d):(\d\d)$/.exec(text);
  if (!match) throw new SyntaxError("The time must have the form YYYY-MM-DD HH:mm:ss, for example 2026-01-05 17:08:53");
  const [, year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = match.map(Number);
  if (month > 12 || day > daysInMonth(year, month)) throw new RangeError("The date is invalid");
  // The constructor would take the year 99 for 1999.
  const date = new Date(2000, 0, 1, 12);
  date.setFullYear(year, month - 1, day);
  date.setHours(hour, minute, second);
  return date;
}
