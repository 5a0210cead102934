import { pad } from "./numbers.ts";

/**
 * The recorder writes times without leading zeros ("8:5:0"), the pickers with them ("08:05:00"). The format names the
 * form to get.
 */
export const formatTime = (format: "HH:MM:SS" | "HH:MM" | "H:M:S" | "H:M", time: string) =>
  time
    .split(":")
    .slice(0, format.split(":").length)
    .map((part) => (format.startsWith("HH") ? pad(part, 2) : String(Number(part))))
    .join(":");

/** Turns the wheels of a picker to a time; a part that its wheel lacks gives -1. */
export function getTimePosition(time: string, wheels: { values: readonly string[]; defaultIndex: number }[]) {
  const parts = time.split(":");
  for (const [index, wheel] of wheels.entries()) {
    const part = parts[index];
    if (part !== undefined) wheel.defaultIndex = wheel.values.indexOf(part);
  }
}

/** The month counts from 1; one that doesn't exist has no days. */
export function daysInMonth(year: number, month: number): number {
  const isLeap = year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0);
  return [31, isLeap ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31][month - 1] ?? 0;
}
