import { GREEN, handles, type Shape } from "../frame/shapes.ts";
import { firstWithin, type Point, readPairs, type Size } from "../kit/points.ts";
import { type Scale, toCalibration, toCanvas } from "../kit/space.ts";

/** Two guide lines in left-right pairs from the bottom of the picture to its top: even points left, odd points right. */
export type Zone = [Point, Point, Point, Point, Point, Point, Point, Point];
type Index = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7;
/** One line: bottom end, two middle points, top end. */
type Group = readonly [Index, Index, Index, Index];

export const zoneSpace: Size = { width: 704, height: 576 };

const left: Group = [0, 2, 4, 6];
const right: Group = [1, 3, 5, 7];

const lineWidth = 4;
const lineColor = ["red", "yellow", GREEN];
const extensionLength = 30;
const space = 25;
const bottomSpace = 10;
const arcHeight = 40;
const topMargin = 15;
const hitRadius = 30;

export const splitData = (fields: string[]) => readPairs(fields, 8) as Zone | undefined;

export const setCalibData = (points: Point[]) => points.map(({ x, y }) => `${x}*${y}`).join(",");

/** The zone of a "$REARZONEPOS" reply; undefined unless it holds eight points. */
export function readZone(fields: string[]): Zone | undefined {
  const zone = splitData(fields);
  if (!zone) return undefined;
  return zone[0].y === zoneSpace.height || zone[1].y === zoneSpace.height ? dealBottomData(zone) : zone;
}

/** Slides both bottom ends along their lines into the picture, where a finger can reach them. */
export function dealBottomData(zone: Zone, deviation = 20): Zone {
  const slide = (bottom: Point, top: Point, dx: number) =>
    bottom.x === top.x
      ? { x: bottom.x, y: bottom.y - deviation }
      : { x: bottom.x + dx, y: bottom.y + (dx * (top.y - bottom.y)) / (top.x - bottom.x) };
  return zone.with(0, slide(zone[0], zone[6], deviation)).with(1, slide(zone[1], zone[7], -deviation)) as Zone;
}

/** Halves go away from zero. */
const smartRound = (value: number) => Math.sign(value) * Math.round(Math.abs(value));

/** Only the way to the recorder rounds, so that points which nobody has moved go back as they came. */
export const calcPointByScale = (zone: Zone, scaleObj: Scale, direction: "toScale" | "toOrigin" = "toScale") =>
  zone.map((point) => {
    if (direction === "toScale") return toCanvas(point, scaleObj);
    const { x, y } = toCalibration(point, scaleObj);
    return { x: smartRound(x), y: smartRound(y) };
  }) as Zone;

export const calculateAxisXBySymmetricPoints = (point: Point, partner: Point) => (point.x + partner.x) / 2;

export const pickPoint = (zone: Zone, touch: Point) => firstWithin(zone, touch, hitRadius);

/** After a point has changed: its partner mirrors it, and the middle points go back onto their lines. */
export function updatePointsWithMirroring(zone: Zone, group: Group, mirror: Group, index: Index, axisX: number): Zone {
  const points = [...zone] as Zone;
  const putOnLine = ([start, , , end]: Group, middle: Index) => {
    const [a, b, { y }] = [points[start], points[end], points[middle]];
    // A level line has no x for a height.
    if (a.y !== b.y) points[middle] = { x: a.x + ((y - a.y) * (b.x - a.x)) / (b.y - a.y), y };
  };
  const middles = group.slice(1, 3);
  const isUpright = zone[group[0]].x === zone[group[3]].x;
  if (!middles.includes(index)) for (const middle of middles) putOnLine(group, middle);
  else if (!isUpright) putOnLine(group, index);

  const partner = mirror[group.indexOf(index)] as Index;
  points[partner] = { x: 2 * axisX - points[index].x, y: points[index].y };
  for (const middle of mirror.slice(1, 3)) if (middle !== partner) putOnLine(mirror, middle);
  return points;
}

function isAllowed(zone: Zone, index: Index, { x, y }: Point, touch: Point, { width, height }: Size): boolean {
  const topGap = 2 * extensionLength + space;
  const [self, below, above] = [zone[index], zone[index - 2], zone[index + 2]];
  if (below && above) return y <= below.y - space && y >= above.y + space && Math.abs(touch.y - self.y) < arcHeight;
  if (above) {
    const isInside = index === 0 ? x <= zone[6].x - 10 && x >= bottomSpace : x >= zone[7].x && x <= width - bottomSpace;
    return isInside && y >= above.y && y <= height - bottomSpace;
  }
  const isInside = index === 6 ? x >= zone[0].x && x <= zone[7].x - topGap : x <= zone[1].x && x >= zone[6].x + topGap;
  return isInside && y <= (below as Point).y - arcHeight && y >= topMargin;
}

/** One step of a drag from `last` to `touch`. A step that breaks a limit leaves the zone as it is. */
export function movePoint(zone: Zone, picked: number, last: Point, touch: Point, size: Size, axisX: number): Zone {
  const index = picked as Index;
  const isMiddle = index >= 2 && index <= 5;
  const next = { x: zone[index].x + (isMiddle ? 0 : touch.x - last.x), y: zone[index].y + touch.y - last.y };
  if (!isAllowed(zone, index, next, touch, size)) return zone;
  const [group, mirror] = index % 2 === 0 ? [left, right] : [right, left];
  return updatePointsWithMirroring(zone.with(index, next) as Zone, group, mirror, index, axisX);
}

/** Each level as a piece of its line, with a mark at its upper end that points inward; then the handles. */
export function zoneShapes(zone: Zone): Shape[] {
  const levels = (group: Group, inward: number) =>
    lineColor.map((color, level): Shape => {
      const [from, to] = group.slice(level).map((index) => zone[index]) as [Point, Point];
      return { line: [from, to, { x: to.x + inward, y: to.y }], width: lineWidth, color };
    });
  return [...levels(left, extensionLength), ...levels(right, -extensionLength), ...handles(zone)];
}
