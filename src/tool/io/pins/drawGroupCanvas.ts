/*
 * Paints one connector group on its canvas from the pin list and the animation progress. Each call
 * clears the canvas and redraws it all, so an animation is a series of calls with changing
 * progress. The helpers share the pen's state: `circle` and `fillBox` leave their path current, so
 * that a following `stroke` outlines the same shape.
 */
import { t } from "../../texts.ts";
import {
  body,
  canvasHeight,
  canvasWidth,
  dotRadius,
  type HitRegion,
  latch,
  type PinPlace,
  placePin,
  type Rect,
  regionsOf,
} from "./layout.ts";
import type { Pin } from "./pins.ts";

type Pen = CanvasRenderingContext2D;
type PlacedPin = Pin & PinPlace & { look: typeof plain };

const plain = { lead: "#6c757d", leadWidth: 1.5, box: "#fff", border: "#aaa", text: "#333" };
const highlight = { lead: "#dc3545", leadWidth: 3, box: "#cfe2ff", border: "#0d6efd", text: "#0d6efd" };

/** Draws one group of the connector whole, and notes in `hitRegions` where its pins can be tapped. */
export function drawGroupCanvas(
  groupIndex: number,
  canvasRefs: readonly (HTMLCanvasElement | undefined)[],
  ioList: readonly Pin[],
  currentGroup: number,
  selectedInGroup: number,
  animProgress: number,
  hitRegions: HitRegion[][],
  GROUP_SIZE: number,
) {
  // Without a canvas or context nothing is drawn, and the group's old tap regions stay.
  const pen = canvasRefs[groupIndex]?.getContext("2d");
  if (!pen) return;
  // In a group that isn't current, -1 matches no position and `pins[-1]` is undefined, so
  // highlight, ring and status box are all left out.
  const selected = groupIndex === currentGroup ? selectedInGroup : -1;
  // Places depend on how many pins the slice really holds, so a short last group is spread over
  // the full height.
  const pins = ioList.slice(groupIndex * GROUP_SIZE, (groupIndex + 1) * GROUP_SIZE).map((pin, position, group) => ({
    ...pin,
    ...placePin(position, group.length),
    look: position === selected ? highlight : plain,
  }));

  pen.clearRect(0, 0, canvasWidth, canvasHeight);
  pen.beginPath();
  pen.rect(...body);
  stroke(pen, "#aaa", 5);
  fillBox(pen, latch, 5, "#aaa");
  // One whole pass per part: the dots must come after the leads, which start at the dots' centres
  // and would otherwise run across them.
  for (const draw of [drawLead, drawDot, drawName]) for (const pin of pins) draw(pen, pin);

  const pin = pins[selected];
  if (pin && animProgress > 0) {
    // As progress falls from 1 to 0, the ring grows from radius 20 to 40 and its opacity fades
    // from 0.6 to 0.
    circle(pen, pin, dotRadius * (2 - animProgress));
    stroke(pen, `rgba(13, 110, 253, ${0.6 * animProgress})`, 4);
  }
  if (pin) drawStatus(pen, pin);
  hitRegions[groupIndex] = regionsOf(pins);
}

function drawLead(pen: Pen, { x, y, leadEnd, look }: PlacedPin) {
  pen.beginPath();
  pen.moveTo(x, y);
  pen.lineTo(leadEnd, y);
  stroke(pen, look.lead, look.leadWidth);
}

function drawDot(pen: Pen, pin: PlacedPin) {
  circle(pen, pin, dotRadius);
  pen.fillStyle = pin.status === "1" ? "#16b777" : "#FF5722";
  pen.fill();
  stroke(pen, "#333", 2);
  // Sets the fill colour only after the dot is filled, as both use `fillStyle`.
  setText(pen, "bold 18px monospace", pin.look.text, "center", "bottom");
  pen.fillText(pin.surportMode.join(","), (pin.x + pin.leadEnd) / 2, pin.y - 8);
}

function drawName(pen: Pen, { name, y, box, look }: PlacedPin) {
  const [left, , width] = box;
  fillBox(pen, box, 8, look.box);
  stroke(pen, look.border, 1.5);
  setText(pen, "32px sans-serif", look.text, "center", "middle");
  pen.fillText(name, left + width / 2, y);
}

function drawStatus(pen: Pen, { status, voltage }: Pin) {
  const text = status === "1" ? `${t("ioManage.connected")} ${voltage}` : t("ioManage.disconnected");
  // The font must be set before `measureText`, which sizes the box.
  setText(pen, "30px sans-serif", "#333", "left", "top");
  // Restoring drops the shadow and also brings back the dark `fillStyle` that `fillBox` replaced,
  // which the text needs. The path isn't part of the saved state, so the box can still be outlined
  // afterwards.
  pen.save();
  Object.assign(pen, { shadowColor: "#ccc", shadowBlur: 4, shadowOffsetY: 2 });
  fillBox(pen, [30, 30, pen.measureText(text).width + 32, 62], 12, "rgba(255, 255, 255, 0.9)");
  pen.restore();
  stroke(pen, "#ddd", 1);
  pen.fillText(text, 46, 46);
}

function circle(pen: Pen, { x, y }: PinPlace, radius: number) {
  pen.beginPath();
  pen.arc(x, y, radius, 0, 2 * Math.PI);
}

function fillBox(pen: Pen, rect: Rect, radius: number, colour: string) {
  pen.beginPath();
  pen.roundRect(...rect, radius);
  pen.fillStyle = colour;
  pen.fill();
}

function stroke(pen: Pen, strokeStyle: string, lineWidth: number) {
  Object.assign(pen, { strokeStyle, lineWidth }).stroke();
}

function setText(
  pen: Pen,
  font: string,
  fillStyle: string,
  textAlign: CanvasTextAlign,
  textBaseline: CanvasTextBaseline,
) {
  Object.assign(pen, { font, fillStyle, textAlign, textBaseline });
}
