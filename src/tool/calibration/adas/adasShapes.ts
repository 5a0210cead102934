/*
 * Turns the state of an ADAS calibration into a list of shapes for the canvas, without drawing
 * anything itself. Two spaces meet here: the lanes arrive in canvas pixels, while the bands, the
 * labels and the recorder's point are given in calibration space and pass through toCanvas. Both
 * protocols share the band lines, and each adds its own marks: lanes with their meeting point, or
 * a single point in a crosshair.
 */
import { t } from "../../texts.ts";
import { GREEN, type Shape } from "../frame/shapes.ts";
import type { Point, Size } from "../kit/points.ts";
import { calculate_scaling_factor, calculateScaledDimensions, toCalibration, toCanvas } from "../kit/space.ts";
import { bands, calculateIntersection, type Lanes } from "./lanes.ts";

const dash = [8, 8];

/**
 * Both scales must come from the same size, or line widths and positions would no longer fit
 * together.
 */
const rulers = ({ width, height }: Size) => ({
  scaleObj: calculateScaledDimensions(width, height),
  scaleFactor: calculate_scaling_factor(width, height),
});

function bandLines(version: 5 | 6, size: Size): Shape[] {
  const { scaleObj, scaleFactor } = rulers(size);
  // Each band edge spans the whole calibration width, from 0 to 1280, and only its ends are
  // converted. Protocol 6 has them dashed, protocol 5 solid.
  return bands[version].map((y) => ({
    line: [0, 1280].map((x) => toCanvas({ x, y }, scaleObj)),
    color: GREEN,
    width: 3 * scaleFactor,
    dash: version === 6 ? dash : [],
  }));
}

/** Four arms with an arrowhead each. */
function cross(centre: Point, scaleFactor: number): Shape[] {
  // A negative length steps backwards along the angle, which is how the arrowheads get their rear
  // corners.
  const from = ({ x, y }: Point, angle: number, length: number) => ({
    x: x + length * scaleFactor * Math.cos(angle),
    y: y + length * scaleFactor * Math.sin(angle),
  });
  return [0, 1, 2, 3].flatMap((quarter): Shape[] => {
    const angle = (quarter * Math.PI) / 2;
    const tip = from(centre, angle, 40);
    // For a centre at 0,0 and a factor of 1 the first tip is at 40,0 and the rear corners are at
    // about 31.3,-5 and 31.3,5.
    const head = [tip, from(tip, angle + Math.PI / 6, -10), from(tip, angle - Math.PI / 6, -10)];
    return [
      { line: [centre, tip], color: "red", width: 3 * scaleFactor },
      { area: head, color: "red" },
    ];
  });
}

/** Protocol 6: the lanes in canvas pixels, where they meet, and the point that the recorder holds. */
export function laneShapes(lanes: Lanes, historyPoint: Point, size: Size): Shape[] {
  const { scaleObj, scaleFactor } = rulers(size);
  const [p0, p1, p2, p3] = lanes;
  const vanishing = calculateIntersection(lanes);
  // The lanes meet in canvas pixels, but the label shows calibration coordinates, to be comparable
  // with the recorder's point.
  const current = toCalibration(vanishing, scaleObj);
  // An infinite coordinate would otherwise be printed as such; it is shown as 0. A NaN x leaves
  // out the whole block below.
  const whole = (value: number) => (Number.isFinite(value) ? Math.trunc(value) : 0);
  const indent = " ".repeat(18);
  // Three rows, 25 apart in calibration space: a top of 215 fills 215, 240 and 265, so the second
  // block at 300 starts clear of the first.
  const block = (title: string, { x, y }: Point, top: number, color: string) =>
    [title, `${indent}X: ${x}`, `${indent}Y: ${y}`].map(
      (text, row): Shape => ({
        text,
        at: toCanvas({ x: 50, y: top + 25 * row }, scaleObj),
        color,
        font: `bold ${17 * scaleFactor}px Arial`,
      }),
    );

  return [
    ...cross(vanishing, scaleFactor),
    { line: [p0, p1], color: "red", width: 5 * scaleFactor },
    { line: [p2, p3], color: "red", width: 5 * scaleFactor },
    ...[p1, p3].map((end): Shape => ({ line: [end, vanishing], color: "yellow", width: 5 * scaleFactor, dash })),
    ...lanes.map((disc): Shape => ({ disc, radius: 18, color: "#1E9FFF", opacity: 0.6 })),
    ...bandLines(6, size),
    { disc: toCanvas(historyPoint, scaleObj), radius: 15, color: GREEN, opacity: 0.6 },
    ...block(t("adas.history"), historyPoint, 215, "yellow"),
    ...(Number.isNaN(current.x)
      ? []
      : block(t("adas.current"), { x: whole(current.x), y: whole(current.y) }, 300, "red")),
  ];
}

/** Protocol 5: the calibration point, given in calibration space, in its crosshair. */
export function pointShapes(point: Point, size: Size): Shape[] {
  const { scaleObj, scaleFactor } = rulers(size);
  const { x, y } = toCanvas(point, scaleObj);
  const hair = { color: GREEN, width: 3 * scaleFactor, dash };
  // The hairs run over the full canvas size, so their ends are already pixels; only the point
  // itself was converted.
  return [
    ...bandLines(5, size),
    { line: [0, size.width].map((end) => ({ x: end, y })), ...hair },
    { line: [0, size.height].map((end) => ({ x, y: end })), ...hair },
    { disc: { x, y }, radius: 5, color: "red", opacity: 0.8 },
  ];
}
