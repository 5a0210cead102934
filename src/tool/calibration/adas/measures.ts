import { parseCommand } from "../../kit/command.ts";
import { tidy } from "../../kit/numbers.ts";
import type { Point } from "../kit/points.ts";

/** Where the camera sits on the vehicle, in centimetres as people measure them. */
export interface Measures {
  fCarWidth: string;
  /** From the camera to the vehicle's left side. */
  fRefCenter: string;
  fCameraHeight: string;
  /** From the camera to the front bumper. */
  fRefTop: string;
}

/** The order of `adas.label`, `adas.placeholder` and `adas.msg`, and of the list that pages hand to each other. */
export const measureKeys = ["fCarWidth", "fRefCenter", "fCameraHeight", "fRefTop"] as const;

export const listOf = (measures: Measures) => measureKeys.map((key) => measures[key]);

export function measuresOfList(list: unknown[] = []): Measures {
  const [fCarWidth = "", fRefCenter = "", fCameraHeight = "", fRefTop = ""] = list.map((item) => String(item ?? ""));
  return { fCarWidth, fRefCenter, fCameraHeight, fRefTop };
}

/** From the route's `adasInfo`, the JSON text of the list. */
export function measuresOfQuery(adasInfo: unknown): Measures {
  try {
    return measuresOfList(JSON.parse(String(adasInfo)));
  } catch {
    return measuresOfList();
  }
}

/**
 * The recorder counts tenths of a centimetre, and its `fRefCenter` is the camera's offset from the centre line. What
 * is no number gives an empty measure.
 */
export function measuresOfValues(values: { [Key in keyof Measures]?: unknown }): Measures {
  const read = (key: keyof Measures) => Number.parseFloat(String(values[key]));
  const tenths = measureKeys.map((key) => (key === "fRefCenter" ? read("fCarWidth") / 2 - read(key) : read(key)));
  return measuresOfList(tenths.map((value) => (Number.isFinite(value) ? tidy(value / 10) : "")));
}

/** The fields of a reply of protocol 5. Any other text about ADAS has none: a Save would write them back. */
export const readRecord = (text: string) =>
  text.startsWith("$ADASCALIBRATION,") && !text.includes("{") ? parseCommand(text).fields : undefined;

/** From the fields of an "$ADASCALIBRATION" reply. A camera without an offset sits on the centre line. */
export const measuresOfRecord = ([, fCarWidth, fRefCenter, fRefTop, , fCameraHeight]: string[]) =>
  measuresOfValues({ fCarWidth, fRefCenter: fRefCenter === "" ? 0 : fRefCenter, fRefTop, fCameraHeight });

function valuesOf(measures: Measures) {
  const tenths = (key: keyof Measures) => tidy(Number.parseFloat(measures[key]) * 10);
  return {
    fCarWidth: tenths("fCarWidth"),
    fRefCenter: tidy(tenths("fCarWidth") / 2 - tenths("fRefCenter")),
    fRefTop: tenths("fRefTop"),
    fCameraHeight: tenths("fCameraHeight"),
  };
}

const limits = [
  [100, 320],
  [1, 320],
  [1, 400],
  [1, 320],
] as const;

/** The place in `adas.msg` of the first objection to the measures; undefined when there is none. */
export function objectionTo(measures: Measures): number | undefined {
  const values = listOf(measures).map((text) => Number.parseInt(text, 10));
  const empty = values.findIndex(Number.isNaN);
  if (empty >= 0) return empty;
  const outside = limits.findIndex(([min, max], index) => Number(values[index]) < min || Number(values[index]) > max);
  return outside >= 0 ? 5 + outside : undefined;
}

/** The query of the calibration under protocol 5 or 6. */
export const parameterQuery = (version: number) =>
  version === 6 ? '$ALGPARAMGET,ADAS,{"GetAdasCalib":""}' : "$ADASCALIBRATION";

/** The calibration point of an "$ADASCALIBRATION" reply. */
export function pointOfRecord(fields: string[]): Point | undefined {
  const [x = Number.NaN, y = Number.NaN] = fields.slice(9).map((field) => Number.parseInt(field, 10));
  return Number.isNaN(x + y) ? undefined : { x, y };
}

/** The record with these measures; all else stays as it came. */
export function withMeasures(fields: string[], measures: Measures): string[] {
  const { fCarWidth, fRefCenter, fRefTop, fCameraHeight } = valuesOf(measures);
  return Object.assign([...fields], { 1: `${fCarWidth}`, 2: `${fRefCenter}`, 3: `${fRefTop}`, 5: `${fCameraHeight}` });
}

export const recordSetting = (fields: string[], { x, y }: Point) =>
  `$ADASCALIBRATION,${fields.slice(0, 9).join(",")},${Math.trunc(x)}*${Math.trunc(y)}`;

/** The setting of protocol 6. Of `cameraParam`, the last reply, the camera's own values go back. */
export function jsonSetting(measures: Measures, { x, y }: Point, cameraParam: Record<string, unknown>) {
  const { fCameraDx, fCameraFocus, fCarLen, fDisLen2Tyre } = cameraParam;
  const point = { nCalibPointX: Math.trunc(x), nCalibPointY: Math.trunc(y) };
  const values = { ...valuesOf(measures), ...point, fCameraDx, fCameraFocus, fCarLen, fDisLen2Tyre, SetAdasCalib: 0 };
  return `$ALGPARAMSET,ADAS,${JSON.stringify(values)}`;
}

/** The form of the last start outlives its page, and ends with the tool: the next vehicle has measures of its own. */
export const lastStart: { fields: string[] } = { fields: [] };
