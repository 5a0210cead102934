import { tidy } from "../../kit/numbers.ts";
import { clampToCanvas, type Point, type Size } from "./points.ts";

/** The space in which points travel to and from the recorder. */
export const CALIBRATION_WIDTH = 1280;
export const CALIBRATION_HEIGHT = 720;
export const calibrationSpace: Size = { width: CALIBRATION_WIDTH, height: CALIBRATION_HEIGHT };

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

export const toCanvas = ({ x, y }: Point, { widthScale, heightScale }: Scale): Point => ({
  x: x * widthScale,
  y: y * heightScale,
});

export const toCalibration = ({ x, y }: Point, { widthScale, heightScale }: Scale): Point => ({
  x: tidy(x / widthScale),
  y: tidy(y / heightScale),
});

/**
 * "small": from the calibration space to the canvas. "large": the way back, to whole numbers. Only the way back rounds,
 * so that points which nobody has moved go back as they came.
 */
export const singlePoint = (points: readonly Point[], kind: "small" | "large", scaleObj: Scale) =>
  points.map((point) => {
    if (kind === "small") return toCanvas(point, scaleObj);
    const { x, y } = toCalibration(point, scaleObj);
    return { x: Math.ceil(x), y: Math.ceil(y) };
  });

/** Keeps points of the calibration space off its edges, where no finger could take them. */
export const adjustCanvasPoints = (points: readonly Point[], safeDistance = 5): Point[] =>
  points.map((point) => clampToCanvas(point, calibrationSpace, safeDistance));
