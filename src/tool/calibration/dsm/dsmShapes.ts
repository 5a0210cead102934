import { t } from "../../texts.ts";
import { GREEN, type Shape } from "../frame/shapes.ts";
import type { Point } from "../kit/points.ts";
import { type Scale, toCanvas } from "../kit/space.ts";
import type { Angles } from "./driverArea.ts";

const RED = "#de0638";
/** Small letters in a full red can't be read on a picture. */
const LIGHT_RED = "#ff8080";

const box = ({ x: left, y: top }: Point, { x: right, y: bottom }: Point, width: number, color: string): Shape => ({
  line: [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ],
  closed: true,
  width,
  color,
});

/** The upright rectangle whose place, width and height the first three points give; with fewer there is none. */
export function rectShapes([first, second, third]: Point[]): Shape[] {
  if (!first || !second || !third) return [];
  return [box(first, { x: second.x, y: first.y + third.y - second.y }, 3, RED)];
}

const textBlock = (lines: string[], top: number, color: string, scaleObj: Scale) =>
  lines.map(
    (text, index): Shape => ({
      text,
      at: toCanvas({ x: 50, y: top + 30 * index }, scaleObj),
      font: "15px Arial",
      color,
    }),
  );

export function historyText({ fDmsYaw, fDmsPitch }: Angles, scaleObj: Scale) {
  const lines = [
    t("dsm.historyParam"),
    `    ${t("dsm.deflectionAngle")}: ${fDmsYaw.toFixed(6)}`,
    `    ${t("dsm.pitchAngle")}: ${fDmsPitch.toFixed(6)}`,
  ];
  return textBlock(lines, 240, GREEN, scaleObj);
}

export const autoCalibText = (isOn: boolean, scaleObj: Scale) =>
  textBlock([`${t("dsm.title2")}: ${t(`dsm.openStatus[${Number(isOn)}]`)}`], 350, LIGHT_RED, scaleObj);

/** The fixed guides of the HOD camera: where the steering wheel belongs, and a frame around the driver's place. */
export function hodShapes(scaleObj: Scale): Shape[] {
  const at = (x: number, y: number) => toCanvas({ x, y }, scaleObj);
  const { x, y } = at((78 + 562) / 2, (122 + 598) / 2);
  return [
    box(at(78, 122), at(562, 598), 2, GREEN),
    box(at(68, 68), at(1216, 665), 2, RED),
    { text: t("hod.text"), at: { x, y: y + 10 }, centred: true, font: "16px Arial", color: GREEN },
  ];
}
