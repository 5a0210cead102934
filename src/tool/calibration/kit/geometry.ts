/** The origin is the picture's top left corner, and y grows downward. */
export interface Point {
  x: number;
  y: number;
}

/** The space in which points travel to and from the recorder. */
export const CALIBRATION_WIDTH = 1280;
export const CALIBRATION_HEIGHT = 720;

/** Canvas pixels per calibration unit; they differ where the picture is stretched. */
export interface Scale {
  widthScale: number;
  heightScale: number;
}

export const calculateScaledDimensions = (
  width: number,
  height: number,
  referenceWidth = CALIBRATION_WIDTH,
  referenceHeight = CALIBRATION_HEIGHT,
): Scale => ({ widthScale: width / referenceWidth, heightScale: height / referenceHeight });

/** The one factor for what must stay in proportion: line widths, arrow heads, letters. */
export const calculate_scaling_factor = (
  width: number,
  height: number,
  referenceWidth = CALIBRATION_WIDTH,
  referenceHeight = CALIBRATION_HEIGHT,
) => Math.min(width / referenceWidth, height / referenceHeight);

/** The index of the nearest point that is closer than `range`, or -1. */
export function getClickDrawLine(x: number, y: number, points: readonly Point[], range: number): number {
  const distances = points.map((point) => Math.hypot(point.x - x, point.y - y));
  const nearest = Math.min(...distances);
  return nearest < range ? distances.indexOf(nearest) : -1;
}

/** Keeps points of the calibration space off its edges, where no finger could take them. */
export function adjustCanvasPoints(points: readonly Point[], safeDistance = 5): Point[] {
  const inside = (value: number, size: number) => Math.max(safeDistance, Math.min(value, size - safeDistance));
  return points.map(({ x, y }) => ({ x: inside(x, CALIBRATION_WIDTH), y: inside(y, CALIBRATION_HEIGHT) }));
}

export const calculateCenterPoint = (p1: Point, p2: Point): Point => ({ x: (p1.x + p2.x) / 2, y: (p1.y + p2.y) / 2 });

/** The points at a distance from the centre, `left` towards p1 and `right` towards p2; none when those two are one. */
export function calculateOffsetPoints(
  centre: Point,
  p1: Point,
  p2: Point,
  distance: number,
): { left?: Point; right?: Point } {
  const length = Math.hypot(p2.x - p1.x, p2.y - p1.y);
  if (length === 0) return {};
  const x = ((p2.x - p1.x) / length) * distance;
  const y = ((p2.y - p1.y) / length) * distance;
  return { left: { x: centre.x - x, y: centre.y - y }, right: { x: centre.x + x, y: centre.y + y } };
}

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

/** x, y, x, y, … to points, each value as it is. An odd count leaves the last point without y. */
export const renderDynamicPoint = <Value>(values: readonly Value[]) =>
  Array.from({ length: Math.ceil(values.length / 2) }, (_, index) => ({
    x: values[index * 2] as Value,
    y: values[index * 2 + 1] as Value,
  }));

/** "small": from the calibration space to the canvas, rounded down. "large": the way back, rounded up. */
export const singlePoint = (points: readonly Point[], kind: "small" | "large", { widthScale, heightScale }: Scale) =>
  points.map(
    ({ x, y }): Point =>
      kind === "small"
        ? { x: Math.floor(x * widthScale), y: Math.floor(y * heightScale) }
        : { x: Math.ceil(x / widthScale), y: Math.ceil(y / heightScale) },
  );
