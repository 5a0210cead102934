/** The origin is the picture's top left corner, and y grows downward. */
export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** x, y, x, y, … to points, each value as it is. An odd count leaves the last point without y. */
export const renderDynamicPoint = <Value>(values: readonly Value[]) =>
  Array.from({ length: Math.ceil(values.length / 2) }, (_, index) => ({
    x: values[index * 2] as Value,
    y: values[index * 2 + 1] as Value,
  }));

/** The first `count` points of the fields x, y, x, y, …; undefined when a number of them is missing. */
export function readPoints(fields: string[], count: number): Point[] | undefined {
  const points = renderDynamicPoint(Array.from({ length: 2 * count }, (_, place) => Number(fields[place])));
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

/** The nearest point that keeps this margin from the edges of a picture or canvas. */
export const clampToCanvas = ({ x, y }: Point, { width, height }: Size, margin: number): Point => ({
  x: Math.max(margin, Math.min(width - margin, x)),
  y: Math.max(margin, Math.min(height - margin, y)),
});

export const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** The index of the nearest point that is closer than `range`, or -1. */
export function getClickDrawLine(x: number, y: number, points: readonly Point[], range: number): number {
  const distances = points.map((point) => distance(point, { x, y }));
  const nearest = Math.min(...distances);
  return nearest < range ? distances.indexOf(nearest) : -1;
}

/** The first point within reach of the touch, even when a later one is nearer; else -1. */
export const firstWithin = (points: readonly Point[], touch: Point, reach: number) =>
  points.findIndex((point) => distance(point, touch) <= reach);

export const calculateCenterPoint = (p1: Point, p2: Point): Point => ({ x: (p1.x + p2.x) / 2, y: (p1.y + p2.y) / 2 });

/** The points at a distance from the centre, `left` towards p1 and `right` towards p2; none when those two are one. */
export function calculateOffsetPoints(
  centre: Point,
  p1: Point,
  p2: Point,
  offset: number,
): { left?: Point; right?: Point } {
  const length = distance(p1, p2);
  if (length === 0) return {};
  const x = ((p2.x - p1.x) / length) * offset;
  const y = ((p2.y - p1.y) / length) * offset;
  return { left: { x: centre.x - x, y: centre.y - y }, right: { x: centre.x + x, y: centre.y + y } };
}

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
