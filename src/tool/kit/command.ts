/** The name that a command begins with, and its fields; a reply ends at its first ";". */
export function parseCommand(text: string): { name: string; fields: string[] } {
  const [name = "", ...fields] = (text.split(";")[0] ?? "").split(",");
  return { name, fields };
}

/** A flag of a reply: on for every number but 0. */
export const isOn = (code = "") => Boolean(Number(code));

/**
 * The setting that writes these fields, flags as 1 and 0. Commands have no way to escape their separators, so a value
 * that holds one would shift all fields behind it: then there is no setting.
 */
export function setting(name: string, fields: readonly (string | number | boolean)[]): string[] | null {
  const values = fields.map((field) => String(typeof field === "boolean" ? Number(field) : field));
  return values.some((value) => /[,;]/.test(value)) ? null : [[name, ...values].join(",")];
}
