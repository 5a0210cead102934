/**
 * Picks the unit by powers of 1024: 1536 has exponent 1, hence "1.50KB".
 */
const UNITS = ["B", "KB", "MB", "GB"];

/** "1.50KB"; nothing is "-". */
export function sizeText(bytes: number): string {
  if (bytes === 0) return "-";
  const exponent = Math.floor(Math.log2(bytes) / 10);
  return `${(bytes / 1024 ** exponent).toFixed(2)}${UNITS[exponent]}`;
}
