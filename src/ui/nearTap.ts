type Place = Pick<MouseEvent, "clientX" | "clientY">;

/** How far two taps on one place may lie apart, in px: fingers in gloves miss. */
export const NEAR = 30;

/** Whether the second of two taps means the place of the first. */
export const isNear = (first: Place | undefined, second: Place) =>
  first !== undefined && Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) <= NEAR;
