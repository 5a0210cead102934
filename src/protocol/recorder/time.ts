/** YY-MM-DD-HH-MM-SS as six BCD bytes; an empty time is all zeros. */
export function encodeTime(time: string): number[] {
  if (!time) return [0, 0, 0, 0, 0, 0];
  const fields = time.split("-").map(Number);
  if (fields.length !== 6) throw new Error("Date must be in 'YY-MM-DD-HH-MM-SS' format");
  return fields.map((field) => (Math.floor(field / 10) << 4) | (field % 10));
}

/** Six BCD bytes as YY-MM-DD-HH-MM-SS. */
export function decodeTime(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => String((byte >> 4) * 10 + (byte & 15)).padStart(2, "0")).join("-");
}
