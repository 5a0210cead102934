const SECRET = /password|pwd|session|token|guid|sid$/i;

const text = (value: unknown) =>
  typeof value === "object" ? JSON.stringify(value, (key, part) => hidden(key, part)) : String(value);

function hidden(key: string, value: unknown): unknown {
  return SECRET.test(key) && value ? "••••••" : value;
}

/** A value as rows of name and text, without what opens an account. */
export function rowsOf(name: string, value: unknown): [name: string, text: string][] {
  if (typeof value !== "object" || value === null) return [[name, text(hidden(name, value ?? "–"))]];
  const rows = Object.entries(value).map(([key, part]): [string, string] => [key, text(hidden(key, part))]);
  return rows.length > 0 ? rows : [[name, "–"]];
}
