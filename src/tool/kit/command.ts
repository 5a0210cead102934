/** The name that a command begins with, and its fields; a reply ends at its first ";". */
export function parseCommand(text: string): { name: string; fields: string[] } {
  const [name = "", ...fields] = (text.split(";")[0] ?? "").split(",");
  return { name, fields };
}

/** A flag of a reply: on for every number but 0. */
export const isOn = (code = "") => Boolean(Number(code));

type Value = string | number | boolean;
const write = (value: Value) => String(typeof value === "boolean" ? Number(value) : value);

/** A record's values as they go back: what the received one lacks isn't invented, unless the user has set it. */
export const sameLength = (received: readonly unknown[], values: readonly Value[]) =>
  values.slice(0, Math.max(received.length, values.findLastIndex(Boolean) + 1));

/** Whether a text comes back whole from a record: a "^" at its end would run into the "^^" behind it. */
export const fitsRecord = (text: string, separator: string) => (text + separator).indexOf(separator) === text.length;

/**
 * The setting that writes these fields, flags as 1 and 0. A field that holds a record is the list of its values, which
 * `separator` joins. Commands have no way to escape their separators, so a value that holds one would shift all that
 * is behind it: then there is no setting. Nor is there one with a number that is none.
 */
export function setting(name: string, fields: readonly (Value | readonly Value[])[], separator = "*"): string[] | null {
  const texts: string[] = [];
  for (const field of fields) {
    if ([field].flat().some(Number.isNaN)) return null;
    const values = [field].flat().map(write);
    if (Array.isArray(field) && values.some((value) => value.includes(separator))) return null;
    texts.push(values.join(separator));
  }
  return texts.some((text) => /[,;]/.test(text)) ? null : [[name, ...texts].join(",")];
}
