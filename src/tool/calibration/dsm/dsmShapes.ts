import type { Point, Scale } from "../../picture/geometry.ts";
import { t } from "../../texts.ts";
import { toCanvas } from "../frame/points.ts";
import { GREEN, type Shape } from "../frame/shapes.ts";
import type { Angles } from "./driverArea.ts";

const RED = "#de0638";
/** Small letters in a full red can't be read on a picture. */
const LIGHT_RED = "#ff8080";

/** The upright rectangle whose place, width and height the first three points give; with fewer there is none. */
export function rectShapes([first, second, third]: Point[]): Shape[] {
  if (!first || !second || !third) return [];
  const [right, bottom] = [second.x, first.y + third.y - second.y];
  const line = [first, { x: right, y: first.y }, { x: right, y: bottom }, { x: first.x, y: bottom }];
  return [{ line, closed: true, width: 3, color: RED }];
}

const textBlock = (lines: string[], top: number, color: string, scale: Scale) =>
  lines.map(
    (text, index): Shape => ({ text, at: toCanvas({ x: 50, y: top + 30 * index }, scale), font: "15px Arial", color }),
  );

export function historyText({ fDmsYaw, fDmsPitch }: Angles, scale: Scale) {
  const lines = [
    t("dsm.historyParam"),
    `    ${t("dsm.deflectionAngle")}: ${fDmsYaw.toFixed(6)}`,
    `    ${t("dsm.pitchAngle")}: ${fDmsPitch.toFixed(6)}`,
  ];
  return textBlock(lines, 240, GREEN, scale);
}

export const autoCalibText = (isOn: boolean, scale: Scale) =>
  textBlock([`${t("dsm.title2")}: ${t(`dsm.openStatus[${Number(isOn)}]`)}`], 350, LIGHT_RED, scale);

/** The fixed guides of the HOD camera: where the steering wheel belongs, and a frame around the driver's place. */
export function hodShapes(scale: Scale): Shape[] {
  const box = (left: number, top: number, right: number, bottom: number, color: string): Shape => {
    const corners = [
      { x: left, y: top },
      { x: right, y: top },
      { x: right, y: bottom },
      { x: left, y: bottom },
    ];
    return { line: corners.map((corner) => toCanvas(corner, scale)), closed: true, width: 2, color };
  };
  const { x, y } = toCanvas({ x: (78 + 562) / 2, y: (122 + 598) / 2 }, scale);
  return [
    box(78, 122, 562, 598, GREEN),
    box(68, 68, 1216, 665, RED),
    { text: t("hod.text"), at: { x, y: y + 10 }, centred: true, font: "16px Arial", color: GREEN },
  ];
}
