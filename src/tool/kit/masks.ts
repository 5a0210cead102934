import { pad } from "./numbers.ts";

/*
 * The recorder packs ticks into one number. Its pages count the ticks in three ways: from 1 (channels, outputs),
 * from 0 (days), or as one flag for each.
 */

const bits = (value: number | string) => [...Number(value).toString(2)].reverse();

/** How many ticks to show for a count in a reply, 32 at most: a garbled one must not fill the page. */
export const boxCount = (count = "") => Math.min(Math.max(Math.trunc(Number(count)) || 0, 0), 32);

/** The digits of the value in base 2, highest first: 5 gives 0, 0, 0, 0, 0, 1, 0, 1. No application imports this. */
export const baseChange = (value: number | string, width = 8) => [...pad(Number(value).toString(2), width)];

/** The ticks, from 1, of a text in base 2: "101" gives 1 and 3. No application imports this. */
export const baseChangeAlarm = (digits: string): number[] =>
  [...digits].reverse().flatMap((digit, index) => (digit === "0" ? [] : index + 1));

/** The ticks, from 1, of a value: 5 gives 1 and 3. */
export const convertToBinary = (value: number | string): number[] =>
  bits(value).flatMap((bit, index) => (bit === "1" ? index + 1 : []));

/** The mask of ticks counted from 0. */
export const byteChange = (ticks: readonly number[], width = 8) =>
  Array.from({ length: width }, (_, bit) => (ticks.includes(bit) ? 2 ** bit : 0)).reduce((sum, bit) => sum + bit, 0);

/** The mask of ticks counted from 1. A recorder with more than eight channels or outputs needs their number as width. */
export const byteChangeAlarm = (ticks: readonly number[], width = 8) =>
  byteChange(
    ticks.map((tick) => tick - 1),
    width,
  );

/** One flag for each bit, lowest first, or as "CheckboxGroup" the ticks, from 0. */
export function decimalToBinary(value: number | string, kind?: "Checkbox", length?: number): boolean[];
export function decimalToBinary(value: number | string, kind: "CheckboxGroup"): number[];
export function decimalToBinary(value: number | string, kind = "Checkbox", length = 6) {
  const flags = bits(value).map((bit) => bit === "1");
  if (kind === "CheckboxGroup") return flags.flatMap((flag, index) => (flag ? index : []));
  return [...flags, ...Array<boolean>(Math.max(0, length - flags.length)).fill(false)];
}

/** The mask of one 0 or 1 for each bit, lowest first, or as "CheckboxGroup" of ticks counted from 1. */
export const binaryToDecimal = (list: readonly number[], kind: "Checkbox" | "CheckboxGroup" = "Checkbox") =>
  kind === "CheckboxGroup" ? byteChangeAlarm(list) : list.reduce((sum, bit, index) => sum + bit * 2 ** index, 0);
