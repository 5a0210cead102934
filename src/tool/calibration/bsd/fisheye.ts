import type { Size } from "../kit/points.ts";
import type { Handle } from "./handles.ts";
import { type Corner, type End, mapCorners } from "./zones.ts";

const margin = 5;

/** The corner that each handle of the advanced mode moves. */
const highModeMap: Corner[] = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
  [2, 0],
  [2, 1],
  [3, 0],
  [3, 1],
];

/** A fisheye camera looks down: its sides lie across the picture, side 0 at the bottom and end 0 at the left. */
export function fisheyeHandles(isHighMode: boolean, { width, height }: Size): Handle[] {
  /** Slides the left or the right end of all zones. */
  const flank = (end: End): Handle => ({
    on: [[1, end]],
    refuses: ([[left, right], next, , top], { x }, at) =>
      (left.x < margin && x <= Math.abs(left.x - next[0].x) + margin) ||
      (right.x > width - margin && x >= width - Math.abs(next[1].x - right.x)) ||
      (top[1].x - top[0].x < margin && (end === 0 ? x > at.x : x < at.x)),
    move: (sides, step) =>
      mapCorners(sides, (point, corner) => (corner[1] === end ? { ...point, x: point.x + step.x } : point)),
  });

  const free = (own: Corner): Handle => ({
    on: [own],
    isFree: true,
    refuses: (_, { x, y }, at) =>
      (at.x < margin && x < at.x) ||
      (at.y < margin && y < at.y) ||
      (at.x > width - margin && x > at.x) ||
      (at.y > height - margin && y > at.y),
    move: (sides, step) =>
      mapCorners(sides, (point, [side, end]) =>
        side === own[0] && end === own[1] ? { x: point.x + step.x, y: point.y + step.y } : point,
      ),
  });

  return isHighMode ? highModeMap.map(free) : [flank(0), flank(1)];
}
