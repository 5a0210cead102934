const UNITS = ["B", "KB", "MB", "GB", "TB", "PB", "EB", "ZB", "YB"];

/** A count of bytes in the largest of the units that it fills; each is 1024 of the one before. */
export function inUnits(bytes: number, units = UNITS): [count: number, unit: string] {
  const power = bytes < 1 ? 0 : Math.min(Math.floor(Math.log2(bytes) / 10), units.length - 1);
  return [bytes / 1024 ** power, units[power] ?? ""];
}

/** "1.50KB"; nothing is "-". */
export function sizeText(bytes: number): string {
  if (bytes === 0) return "-";
  const [count, unit] = inUnits(bytes);
  return count.toFixed(2) + unit;
}

/** The bytes that such a text or a plain count stands for; without end where it tells none. */
export function readSize(size: unknown): number {
  const [, count, unit] = /^([\d.]+)(\D*)$/.exec(String(size)) ?? [];
  return Number(count) * 1024 ** UNITS.indexOf(unit || "B") || Number.POSITIVE_INFINITY;
}
