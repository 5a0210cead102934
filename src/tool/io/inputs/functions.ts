import { atStart, list } from "../../texts.ts";

/** What an input may signal, by code. Some languages name only the first 25. */
export const AlarmInfo = atStart(() => list("ConfigConst.AlarmInfo"));

/** The code of a function entry, "number*code". */
export const functionOf = (entry = "") => entry.split("*")[1] ?? "";

/** The functions that have a menu entry of their own, by the entry's type: the lift and the top cover. */
const entryFunctions = new Map([
  ["1", "24"],
  ["2", "23"],
]);

export const seeksInput = (entryType: string) => entryFunctions.has(entryType);

/** The input that has the entry's function; without one, the first that is neither lift nor top cover. */
export function findInput(entries: readonly string[], entryType: string): { index: number; isFound: boolean } {
  const codes = entries.map(functionOf);
  const index = codes.indexOf(entryFunctions.get(entryType) ?? "");
  if (index >= 0) return { index, isFound: true };
  const taken = [...entryFunctions.values()];
  const free = codes.findIndex((code) => !taken.includes(code));
  return { index: Math.max(free, 0), isFound: false };
}
