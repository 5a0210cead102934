import { clampToCanvas, type Point } from "../kit/points.ts";
import { calibrationSpace, type Scale, singlePoint } from "../kit/space.ts";

/** End 0 of a side holds corners 0 and 1 of the zones, end 1 their corners 3 and 2. */
export type End = 0 | 1;
export type Side = readonly [Point, Point];
export type SideIndex = 0 | 1 | 2 | 3;
export type Corner = readonly [side: SideIndex, end: End];

/**
 * The three alarm zones are bands between four sides, counted outward from the vehicle. The recorder lists each zone's
 * four corners; held as sides, the corners that two zones share can't drift apart.
 */
export type Sides = readonly [Side, Side, Side, Side];

const zoneKeys = ["nFirstRcPts", "nSecondRcPts", "nThirdRcPts"] as const;

/** How far the fisheye's advanced mode shows the corners inward, so that a finger reaches those on the picture's edge. */
const isHighModeHeigth = 25;

const band = (base: Side, outer: Side) => [base[0], outer[0], outer[1], base[1]];
export const zonesOf = ([a, b, c, d]: Sides) => [band(a, b), band(b, c), band(c, d)];

function sidesOf(zones: Point[][]): Sides {
  const side = (zone: number, ...corners: number[]) => corners.map((corner) => zones[zone]?.[corner]);
  return [side(0, 0, 3), side(0, 1, 2), side(1, 1, 2), side(2, 1, 2)] as unknown as Sides;
}

export const mapCorners = (sides: Sides, change: (point: Point, corner: Corner) => Point) =>
  sides.map((side, index) => side.map((point, end) => change(point, [index, end] as Corner))) as unknown as Sides;

const isZone = (zone: unknown): zone is Point[] =>
  Array.isArray(zone) && zone.length >= 4 && zone.every((point) => [point?.x, point?.y].every(Number.isFinite));

/** The zones of a reply's object; undefined when one of them lacks a corner. */
export function readZones(values: Record<string, unknown>): Sides | undefined {
  const zones = zoneKeys.map((key) => values[key]);
  return zones.every(isZone) ? sidesOf(zones) : undefined;
}

export const changePointFactor = (sides: Sides, kind: "small" | "large", scaleObj: Scale) =>
  sidesOf(zonesOf(sides).map((zone) => singlePoint(zone, kind, scaleObj)));

/**
 * "get" moves the sides of a zone inward, and in the group "first" also its two bottom corners up. Any other
 * direction undoes that.
 */
export function dealHighModePoint<P extends Point>(
  points: readonly P[],
  radius: number,
  direction: string,
  group = "",
) {
  const shift = direction === "get" ? radius : -radius;
  return points.map((point, index): P => {
    if (index > 3) return { ...point };
    const isRaised = group === "first" && (index === 0 || index === 3);
    return { ...point, x: index < 2 ? point.x + shift : point.x - shift, y: isRaised ? point.y - shift : point.y };
  });
}

const shift = (sides: Sides, direction: "get" | "set") =>
  sidesOf(
    zonesOf(sides).map((zone, index) => dealHighModePoint(zone, isHighModeHeigth, direction, index ? "" : "first")),
  );

export const applyInset = (sides: Sides) => shift(sides, "get");

export const undoInset = (sides: Sides) => shift(sides, "set");

/** Corners that their side has taken over the picture's edge come back to it. */
export const intoPicture = (sides: Sides) => mapCorners(sides, (corner) => clampToCanvas(corner, calibrationSpace, 0));

export function zonesQuery(name: string) {
  const asked = { SetBsdCalib: 0, SetBsdCalibLine: "", SetAutoCreateWarnAreaPts: "", SetAttachTurnRightLight: "" };
  return `$ALGPARAMGET,${name},${JSON.stringify(asked)}`;
}

export function zonesSetting(name: string, sides: Sides) {
  const zones = Object.fromEntries(zonesOf(sides).map((zone, index) => [zoneKeys[index], zone]));
  return `$ALGPARAMSET,${name},${JSON.stringify({ SetBsdCalib: 0, ...zones })}`;
}
