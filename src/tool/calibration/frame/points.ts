import { tidy } from "../../kit/numbers.ts";
import type { Point, Scale } from "../kit/geometry.ts";
import type { Size } from "./useCanvas.ts";

export const toCanvas = ({ x, y }: Point, { widthScale, heightScale }: Scale) => ({
  x: x * widthScale,
  y: y * heightScale,
});

export const toCalibration = ({ x, y }: Point, { widthScale, heightScale }: Scale) => ({
  x: tidy(x / widthScale),
  y: tidy(y / heightScale),
});

/** The first `count` points of the fields x, y, x, y, …; undefined when a number of them is missing. */
export function readPoints(fields: string[], count: number): Point[] | undefined {
  const points = Array.from({ length: count }, (_, index) => ({
    x: Number(fields[2 * index]),
    y: Number(fields[2 * index + 1]),
  }));
  return points.every(({ x, y }) => Number.isFinite(x + y)) ? points : undefined;
}

/** The same of the fields x*y, x*y, …, in whole numbers. */
export function readPairs(fields: string[], count: number): Point[] | undefined {
  const values = fields.flatMap((field) => {
    const [x = "", y = ""] = field.split("*");
    return [x, y].map((part) => String(Number.parseInt(part, 10)));
  });
  return readPoints(values, count);
}

export const pointFields = (points: readonly Point[]) => points.flatMap(({ x, y }) => [x, y]);

/** The nearest point that keeps this margin from the canvas's edges. */
export const clampToCanvas = ({ x, y }: Point, { width, height }: Size, margin: number): Point => ({
  x: Math.max(margin, Math.min(width - margin, x)),
  y: Math.max(margin, Math.min(height - margin, y)),
});

export const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** The first point within reach of the touch, even when a later one is nearer; else -1. */
export const firstWithin = (points: readonly Point[], touch: Point, reach: number) =>
  points.findIndex((point) => distance(point, touch) <= reach);

/** Its sign tells on which side of the line through a and b the point c lies; 0 is on the line. */
export const cross = (a: Point, b: Point, c: Point) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** Whether c and d lie on different sides of the line through a and b, and neither on it. */
export const areParted = (a: Point, b: Point, c: Point, d: Point) => cross(a, b, c) * cross(a, b, d) < 0;

/** Whether two segments cross. Those that only touch, or lie on one line, don't. */
export const checkLineCross = (a1: Point, b1: Point, a2: Point, b2: Point) =>
  areParted(a1, b1, a2, b2) && areParted(a2, b2, a1, b1);

/** The edges of a closed outline, each from its corner to the next. */
export const edgesOf = (corners: readonly Point[]) =>
  corners.map((corner, index) => [corner, corners[(index + 1) % corners.length]] as [Point, Point]);
