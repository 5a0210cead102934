import { parseCommand } from "../../kit/command.ts";
import { type Point, readPoints } from "../kit/points.ts";
import { type Scale, toCanvas } from "../kit/space.ts";

/** The lower and upper end of the left lane line, then those of the right one. */
export type Lanes = [Point, Point, Point, Point];

/** The heights between which the calibration point must lie, by protocol. */
export const bands = { 5: [260, 460], 6: [180, 480] } as const;
/** A touch picks a point that is nearer than this many pixels. */
export const maxRange = 10;

const lowerRow = 650;
const upperRow = 490;
const defaultLanes = "$NEWCALIBPICANDINFO,ADAS,188,674,628,348,1142,686,714,348;";

/** The lane points of a reply. With "-1" the recorder says that it found none. */
export function readLanes(text: string): Lanes | undefined {
  const { fields } = parseCommand(text.includes("-1") ? defaultLanes : text);
  return readPoints(fields.slice(1), 4) as Lanes | undefined;
}

const slope = (a: Point, b: Point) => (b.y - a.y) / (b.x - a.x);

/** The lanes in canvas pixels, each point moved along its line onto its guide row. */
export function placeLanes([p0, p1, p2, p3]: Lanes, scaleObj: Scale): Lanes {
  const onRows = (lower: Point, upper: Point) => {
    const onRow = ({ x, y }: Point, row: number) => ({
      x: y === row ? x : x - (y - row) / slope(lower, upper),
      y: row,
    });
    return [onRow(lower, lowerRow), onRow(upper, upperRow)];
  };
  return [...onRows(p0, p1), ...onRows(p2, p3)].map((point) => toCanvas(point, scaleObj)) as Lanes;
}

/** The vanishing point. Lines that don't meet give one that is no number. */
export function calculateIntersection([p0, p1, p2, p3]: Lanes): Point {
  const [k1, k2] = [slope(p0, p1), slope(p2, p3)];
  const [b1, b2] = [p1.y - k1 * p1.x, p3.y - k2 * p3.x];
  const x = (b2 - b1) / (k1 - k2);
  return { x, y: k1 * x + b1 };
}

/** Moves a point sideways. A move that would bring it too near to a neighbour is ignored. */
export function moveDrawVertexRound(lanes: Lanes, index: number, x: number): Lanes {
  const [p0, p1, p2, p3] = lanes;
  const isAllowed = [x < p1.x - 15, x > p0.x + 15 && x < p3.x - 8, x > p3.x + 15, x < p2.x - 15 && x > p1.x + 8];
  if (!isAllowed[index]) return lanes;
  return lanes.map((point, place) => (place === index ? { x, y: point.y } : point)) as Lanes;
}

/** The place in `adas.calibMsg` for a point outside the band of this protocol; undefined inside it. */
export function bandObjection({ y }: Point, version: 5 | 6): number | undefined {
  const [top, bottom] = bands[version];
  const height = version === 6 ? Math.trunc(y) : y;
  if (height < top) return 0;
  return height > bottom ? 1 : undefined;
}
