import { handleRadius, handles, type Shape } from "../frame/shapes.ts";
import {
  calculateCenterPoint,
  calculateOffsetPoints,
  checkLineCross,
  clampToCanvas,
  distance,
  edgesOf,
  getClickDrawLine,
  type Point,
  type Size,
} from "../kit/points.ts";

type Four = [Point, Point, Point, Point];
type Edge = [Point, Point];

/** What a passenger counter watches. */
export interface Zone {
  /** The outline's four corners. */
  quad: Point[];
  /** The counting figure: a line, or in any mode but 2 a gate of four points. Its ends lie on the outline. */
  line: Point[];
  originMode: number;
  /** How people enter: 0 downward, 1 upward, 2 to the right, 3 to the left. */
  direct: number;
}

export interface Handle {
  figure: "line" | "quad";
  index: number;
}

/** What says where the points of a counting figure may be. */
type Frame = Pick<Zone, "quad" | "originMode">;

const isEnd = ({ originMode }: Frame, index: number) => originMode === 2 || index === 0 || index === 3;

function getClosestPointOnSegment(point: Point, [from, to]: Edge): Point {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = ((point.x - from.x) * dx + (point.y - from.y) * dy) / (dx * dx + dy * dy) || 0;
  const share = Math.max(0, Math.min(1, along));
  return { x: from.x + share * dx, y: from.y + share * dy };
}

/** Of equally near edges the first. */
function findNearestRectSegment(point: Point, edges: Edge[]): Edge {
  const gap = (edge: Edge) => distance(point, getClosestPointOnSegment(point, edge));
  return edges.reduce((nearest, edge) => (gap(edge) < gap(nearest) ? edge : nearest));
}

/** The nearest point on the outline, from inside or outside. The edge that closes the outline is tried first. */
export function constrainPointToQuad(point: Point, quad: Point[]): Point {
  const edges = edgesOf([...quad.slice(-1), ...quad.slice(0, -1)]);
  return getClosestPointOnSegment(point, findNearestRectSegment(point, edges));
}

/** A ray from a point inside meets the outline an odd number of times. */
export function isPointInQuad({ x, y }: Point, quad: Point[]): boolean {
  const met = edgesOf(quad).filter(
    ([a, b]) => a.y > y !== b.y > y && x < a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y),
  );
  return met.length % 2 === 1;
}

/** Where a point of the counting figure may be: an end on the outline, an inner point inside it too. */
const fit = (zone: Frame, point: Point, index: number) =>
  !isEnd(zone, index) && isPointInQuad(point, zone.quad) ? point : constrainPointToQuad(point, zone.quad);

/** The nearest handle under a touch; those of the counting figure lie on top. */
export function pickHandle(zone: Zone, { x, y }: Point): Handle | undefined {
  return (["line", "quad"] as const)
    .map((figure) => ({ figure, index: getClickDrawLine(x, y, zone[figure], handleRadius) }))
    .find(({ index }) => index >= 0);
}

/** A corner takes the counting figure along. An inner point stays where it is while it would cross the gate's legs. */
export function moveHandle(zone: Zone, { figure, index }: Handle, touch: Point, size: Size): Zone {
  if (figure === "quad") {
    const moved = { ...zone, quad: zone.quad.with(index, clampToCanvas(touch, size, 0)) };
    return { ...moved, line: zone.line.map((point, place) => fit(moved, point, place)) };
  }
  if (!isEnd(zone, index) && checkLineCross(...(zone.line.with(index, touch) as Four))) return zone;
  return { ...zone, line: zone.line.with(index, fit(zone, touch, index)) };
}

/** The figure that another mode starts with, in canvas pixels. A top edge without length has no place for a gate. */
export function defaultFigure(quad: Point[], mode: number): Point[] | undefined {
  const figure = mode === 2 ? startLine(quad as Four) : startGate(quad as Four);
  return figure?.map((point, index) => fit({ quad, originMode: mode }, point, index));
}

const startLine = ([q0, q1, q2, q3]: Four) => [calculateCenterPoint(q0, q3), calculateCenterPoint(q1, q2)];

function startGate([q0, q1, , q3]: Four) {
  const { left, right } = calculateOffsetPoints(calculateCenterPoint(q0, q1), q0, q1, 200);
  const [x, y] = [Math.floor((q0.x + q1.x) / 2), Math.floor((q0.y + q3.y) / 2) + 50];
  return left && right && [left, { x: x - 50, y }, { x: x + 50, y }, right];
}

/** The places of "OUT" and "IN", each inside the edge that is nearest to its side of the canvas. */
export function calcText({ quad, direct }: Zone, { width, height }: Size): Point[] {
  const anchor = (x: number, y: number, inwardX: number, inwardY: number) => {
    const middle = calculateCenterPoint(...findNearestRectSegment({ x, y }, edgesOf(quad)));
    return { x: middle.x + inwardX, y: middle.y + inwardY };
  };
  const vertical = [anchor(width / 2, 0, 0, 30), anchor(width / 2, height, 0, -30)];
  const horizontal = [anchor(0, height / 2, 30, 0), anchor(width, height / 2, -30, 0)];
  return [vertical, vertical.toReversed(), horizontal, horizontal.toReversed()][direct] ?? [];
}

export function zoneShapes(zone: Zone, size: Size): Shape[] {
  const labels = calcText(zone, size).map(
    (at, index): Shape => ({
      text: index === 0 ? "OUT" : "IN",
      at,
      centred: true,
      font: "24px Arial, sans-serif",
      color: "yellow",
    }),
  );
  return [
    { line: zone.quad, closed: true, width: 5, color: "rgb(255, 87, 34)", opacity: 0.7 },
    ...handles(zone.quad),
    { line: zone.line.slice(0, 4), width: 5, color: "rgb(22, 183, 119)", opacity: 0.7 },
    ...handles(zone.line, "rgba(255, 235, 59, 0.5)"),
    ...labels,
  ];
}
