export const MISSED = "MISSED";

/** Writes a figure with its limit, as in "312 ms (at most 400)". One that is no number is missed. */
const limit =
  (words: string, holds: (value: number, limit: number) => boolean) => (value: number, unit: string, limit: number) =>
    `${Number(value.toFixed(Math.abs(value) < 30 ? 1 : 0))}${unit} ` +
    `(${words} ${limit}${holds(value, limit) ? "" : `: ${MISSED}`})`;

export const under = limit("under", (value, limit) => value < limit);
export const atMost = limit("at most", (value, limit) => value <= limit);
export const atLeast = limit("at least", (value, limit) => value >= limit);
