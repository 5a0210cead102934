/** A platform may give an absurd number, which must not fill a page. */
const MOST = 64;

/** A vehicle's camera channels, counted from 1. */
export const channelNumbers = (count: unknown): number[] =>
  Array.from({ length: Math.min(Math.max(Math.trunc(Number(count)) || 0, 0), MOST) }, (_, index) => index + 1);
