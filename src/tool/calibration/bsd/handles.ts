import { handles as discs, GREEN, type Shape } from "../frame/shapes.ts";
import { calculateCenterPoint, distance, type Point } from "../kit/points.ts";
import { type Corner, type Sides, zonesOf } from "./zones.ts";

/** A disc that a finger can take. A camera's list of them says what is drawn, what is hit, and what a drag does. */
export interface Handle {
  /** It lies on this corner, or in the middle between these two. */
  on: readonly [Corner, Corner?];
  /** Judged on the sides before the step: a step isn't cut short at a limit, it is taken whole or not at all. */
  refuses(sides: Sides, touch: Point, at: Point): boolean;
  move(sides: Sides, step: Point): Sides;
  /** It may pass all others. */
  isFree?: true;
}

export const cornerOf = (sides: Sides, [side, end]: Corner) => sides[side][end];

export const placeOf = (sides: Sides, { on: [first, second = first] }: Handle) =>
  calculateCenterPoint(cornerOf(sides, first), cornerOf(sides, second));

/** The sides after the handle has jumped to the touch; the same ones when that is refused. */
export function dragHandle(sides: Sides, handle: Handle, touch: Point): Sides {
  const at = placeOf(sides, handle);
  return handle.refuses(sides, touch, at) ? sides : handle.move(sides, { x: touch.x - at.x, y: touch.y - at.y });
}

/**
 * The sides after the handle has followed a finger to the touch. It goes a long way pixel by pixel, so that a quick
 * swipe stops where a slow one does.
 */
export function followTouch(sides: Sides, handle: Handle, touch: Point): Sides {
  const from = placeOf(sides, handle);
  const steps = handle.isFree ? 1 : Math.ceil(distance(from, touch));
  let moved = sides;
  for (let step = 1; step <= steps; step++) {
    const share = step / steps;
    const next = { x: from.x + (touch.x - from.x) * share, y: from.y + (touch.y - from.y) * share };
    moved = dragHandle(moved, handle, next);
  }
  return moved;
}

const colors = ["red", "yellow", GREEN];

export const zoneShapes = (sides: Sides, handles: Handle[]): Shape[] => [
  ...zonesOf(sides).map((line, zone) => ({
    line,
    // The base of each further zone is drawn already.
    closed: zone === 0,
    color: colors[zone] ?? GREEN,
    width: 3,
    opacity: 0.8,
  })),
  ...discs(handles.map((handle) => placeOf(sides, handle))),
];
