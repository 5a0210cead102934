const SECRET = /password|pwd|session|token|guid|sid$/i;

type Row = [name: string, text: string];

/** A value as rows of name and text, without what opens an account. */
export function rowsOf(field: string, value: unknown): Row[] {
  const rows = partsOf(value).map(([name, part]): Row => [name, describe(name, part)]);
  return rows.length > 0 ? rows : [[field, describe(field, value)]];
}

function describe(name: string, value: unknown): string {
  if (SECRET.test(name) && value) return "••••••";
  if (value === null || typeof value !== "object") return String(value ?? "–");
  const parts = partsOf(value).map(([key, part]) => `${key}: ${describe(key, part)}`);
  return parts.join(", ") || "–";
}

const partsOf = (value: unknown) =>
  value !== null && typeof value === "object" ? Object.entries(value).filter(([key]) => key !== "$typeName") : [];
