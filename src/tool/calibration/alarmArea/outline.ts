import { handleRadius, handles, type Shape } from "../frame/shapes.ts";
import {
  areParted,
  checkLineCross,
  clampToCanvas,
  distance,
  edgesOf,
  firstWithin,
  type Point,
  type Size,
} from "../kit/points.ts";
import { adjustCanvasPoints, type Scale, singlePoint } from "../kit/space.ts";

/** In calibration units, for corners of the recorder. */
const safeDistance = 20;
/** In canvas pixels, for dragged corners. */
const dragMargin = 12;
const oppositeDistance = 10;

/** The recorder's corners on the canvas, off its edges. */
export const placeOutline = (corners: Point[], scaleObj: Scale) =>
  singlePoint(adjustCanvasPoints(corners, safeDistance), "small", scaleObj);

/** The corners for the recorder. One that nobody has moved since it was `placed` goes back as it came. */
export const storeOutline = (points: Point[], placed: Point[], corners: Point[], scaleObj: Scale) =>
  singlePoint(points, "large", scaleObj).map((moved, index) =>
    points[index] === placed[index] ? (corners[index] ?? moved) : moved,
  );

export const checkDragPoint = (points: Point[], touch: Point) => firstWithin(points, touch, handleRadius);

/** Edges that share a corner only touch, so they need not be left out. */
function crossesItself(points: Point[]) {
  const edges = edgesOf(points);
  return edges.some((edge, index) => edges.slice(index + 2).some((other) => checkLineCross(...edge, ...other)));
}

/** Whether the move is refused: edges would cross, or one of four corners would fold over the opposite one. */
export function wouldCross(points: Point[], index: number, target: Point): boolean {
  if (crossesItself(points.with(index, target))) return true;
  if (points.length !== 4) return false;
  const [old, next, opp, prev] = [0, 1, 2, 3].map((step) => points[(index + step) % 4]) as [Point, Point, Point, Point];
  const passesFarSide = [prev, next].some((neighbour) => areParted(neighbour, opp, old, target));
  return passesFarSide || distance(target, opp) < oppositeDistance;
}

/** The corner jumps to the touch, or stays where it is. */
export function updateDragPoint(points: Point[], index: number, touch: Point, size: Size): Point[] {
  const target = clampToCanvas(touch, size, dragMargin);
  return wouldCross(points, index, target) ? points : points.with(index, target);
}

export const outlineShapes = (points: Point[]): Shape[] => [
  { line: points, closed: true, width: 3, color: "red" },
  ...handles(points),
];
