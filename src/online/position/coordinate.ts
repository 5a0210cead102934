/** The fixed position that a recorder keeps, in WGS-84. */
export const COORDINATE = "$COORDINATE";

/** A field's text, or the number that the page has put there. */
export type Typed = string | number;

const DECIMAL = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e-\d+)?\s*$/;

/** Degrees up to a limit either way; null for all else. */
export function readDegrees(typed: Typed, limit: 90 | 180): number | null {
  return DECIMAL.test(String(typed)) && Math.abs(Number(typed)) <= limit ? Number(typed) : null;
}

/** Null for the reply to another command, and for one without a position. */
export function readCoordinate(reply: string): { lat: number; lon: number } | null {
  const [name, ...fields] = reply.split(";")[0]?.split(",") ?? [];
  const signed = (magnitude: number | null, hemisphere: number) =>
    magnitude === null || Number.isNaN(hemisphere) ? null : magnitude * (hemisphere ? -1 : 1);
  const lat = signed(readDegrees(fields[0] ?? "", 90), Number(fields[1]));
  const lon = signed(readDegrees(fields[2] ?? "", 180), Number(fields[3]));
  return name === COORDINATE && lat !== null && lon !== null ? { lat, lon } : null;
}

export function coordinateSetting(lat: number, lon: number): string {
  // Not String(), which writes very small numbers with an exponent.
  const fields = (degrees: number) => [
    Math.abs(degrees).toLocaleString("en", { maximumFractionDigits: 20 }),
    degrees < 0 ? 1 : 0,
  ];
  return [COORDINATE, ...fields(lat), ...fields(lon)].join(",");
}
