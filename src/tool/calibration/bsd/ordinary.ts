import type { Point, Size } from "../kit/points.ts";
import type { Handle } from "./handles.ts";
import { isSlanted, watchedEnds } from "./slopes.ts";
import { type End, mapCorners, type SideIndex, type Sides } from "./zones.ts";

const topEndWidth = 10;
const lineEdgeMargin = 20;
const outerEdgeMargin = 10;
const bottomMargin = 2;

const outerSides = [1, 2, 3] as const;
type OuterSide = (typeof outerSides)[number];

/** Moves a point up or down along its line to the far one. On a level line it keeps its x. */
function bySlopeCalcPoint({ x, y }: Point, far: Point, dy: number): Point {
  const rise = far.y - y;
  return { x: Math.abs(rise) < 1e-6 ? x : x + ((far.x - x) * dy) / rise, y: y + dy };
}

/**
 * An ordinary camera looks along the vehicle: its sides run from the bottom of the picture up to the horizon. With
 * `ordinaryDir` 1 the vehicle is at the right and end 0 is the bottom one; with any other, both are the other way round.
 */
export function ordinaryHandles(ordinaryDir: unknown, isOrdinaryHighMode: boolean, { width, height }: Size): Handle[] {
  const isRightFront = ordinaryDir === 1;
  const [bottom, top]: [End, End] = isRightFront ? [0, 1] : [1, 0];
  const arcWidth = isOrdinaryHighMode ? 40 : 20;

  /** How far a point lies inward, toward the vehicle, of the canvas's outer edge. */
  const depth = ({ x }: Point) => (isRightFront ? x : width - x);
  /** Between a side and its inward neighbour; negative once they have crossed. */
  const gap = (sides: Sides, side: number, end: End) =>
    depth(sides[(side - 1) as SideIndex][end]) - depth(sides[side as SideIndex][end]);
  const isShort = ([line]: Sides) => line[bottom].y - line[top].y < 2 * arcWidth;

  /** Whether a sideways step goes toward what the side is too near to at these ends. */
  function crowds(sides: Sides, side: OuterSide, [outward, inward]: [End | undefined, End], touch: Point, at: Point) {
    if (depth(touch) > depth(at)) return gap(sides, side, inward) < arcWidth;
    if (depth(touch) === depth(at) || outward === undefined) return false;
    return side === 3 ? depth(sides[3][outward]) < outerEdgeMargin : gap(sides, side + 1, outward) < arcWidth;
  }

  const shift =
    (side: SideIndex, ends: End[]): Handle["move"] =>
    (sides, step) =>
      mapCorners(sides, (point, corner) =>
        corner[0] === side && ends.includes(corner[1]) ? { ...point, x: point.x + step.x } : point,
      );

  const horizon: Handle = {
    on: [[0, top]],
    refuses: (sides, { y }, at) =>
      y < at.y ? outerSides.some((side) => gap(sides, side, top) < topEndWidth) : isShort(sides),
    move: (sides, step) =>
      mapCorners(sides, (point, [side, end]) =>
        end === top ? bySlopeCalcPoint(point, sides[side][bottom], step.y) : point,
      ),
  };

  const foot: Handle = {
    on: [[0, bottom]],
    refuses: (sides, { y }, at) => (y < at.y ? isShort(sides) : at.y > height - bottomMargin),
    move: (sides, step) =>
      mapCorners(sides, (point, [, end]) => (end === bottom ? { ...point, y: point.y + step.y } : point)),
  };

  const middle = (side: SideIndex): Handle => ({
    on: [
      [side, 0],
      [side, 1],
    ],
    refuses(sides, touch, at) {
      if (side === 0)
        return [bottom, top].some((end) => gap(sides, 1, end) < arcWidth && depth(touch) < depth(sides[0][end]));
      const [outward, inward] = watchedEnds(sides, side);
      const isWatched = side < 3 || (isSlanted(sides[2]) && isSlanted(sides[3]));
      return crowds(sides, side, [isWatched ? outward : undefined, inward], touch, at);
    },
    move: shift(side, [0, 1]),
  });

  const corners = (side: OuterSide) =>
    ([0, 1] as const).map(
      (end): Handle => ({
        on: [[side, end]],
        refuses: (sides, touch, at) => crowds(sides, side, [end, end], touch, at),
        move: shift(side, [end]),
      }),
    );

  /** Side 0 may not leave the picture at its inner edge. */
  const withEdgeStop = (handle: Handle): Handle => ({
    ...handle,
    refuses: (sides, touch, at) =>
      (depth(sides[0][0]) > width - lineEdgeMargin && depth(touch) >= width - lineEdgeMargin) ||
      handle.refuses(sides, touch, at),
  });

  const firstZone = isRightFront ? [foot, ...corners(1)] : [...corners(1), foot];
  const advanced = isOrdinaryHighMode ? [...firstZone, ...corners(2), ...corners(3)] : [];
  return [horizon, ...[middle(0), ...outerSides.map(middle), ...advanced].map(withEdgeStop)];
}
