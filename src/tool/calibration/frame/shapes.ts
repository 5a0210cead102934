import type { Point } from "../kit/points.ts";

interface Look {
  color: string;
  opacity?: number;
}

/** What a canvas shows, in its layout pixels. */
export type Shape = Look &
  (
    | { line: Point[]; width: number; closed?: boolean; dash?: number[] }
    | { area: Point[] }
    | { disc: Point; radius: number }
    /** `at` lies on the baseline: at the text's left end, or with `centred` in its middle. */
    | { text: string; at: Point; font: string; centred?: boolean }
  );

/** Pure green is too dark to be seen on grass and asphalt. */
export const GREEN = "#15f10d";

/** A handle is drawn, and can be taken, this many pixels around its point. */
export const handleRadius = 20;

export const handles = (points: readonly Point[], color = "rgba(30, 159, 255, 0.5)") =>
  points.map((disc): Shape => ({ disc, radius: handleRadius, color }));
/** Under lines, and darker under letters, so that they stand out from any picture. */
const outline = "rgba(0, 0, 0, 0.55)";

/** Replaces all that the canvas shows; `density` is the number of its pixels to a layout pixel. */
export function paint(context: CanvasRenderingContext2D, shapes: Shape[], density: number) {
  context.resetTransform();
  context.clearRect(0, 0, context.canvas.width, context.canvas.height);
  context.scale(density, density);
  context.lineJoin = "round";

  for (const shape of shapes) {
    context.globalAlpha = shape.opacity ?? 1;
    context.fillStyle = shape.color;
    context.strokeStyle = outline;
    context.beginPath();
    if ("line" in shape) {
      for (const { x, y } of shape.line) context.lineTo(x, y);
      if (shape.closed) context.closePath();
      context.setLineDash(shape.dash ?? []);
      context.lineWidth = shape.width + 2;
      context.stroke();
      context.strokeStyle = shape.color;
      context.lineWidth = shape.width;
      context.stroke();
    } else if ("area" in shape) {
      for (const { x, y } of shape.area) context.lineTo(x, y);
      context.fill();
    } else if ("disc" in shape) {
      context.arc(shape.disc.x, shape.disc.y, shape.radius, 0, 2 * Math.PI);
      context.fill();
    } else {
      context.font = shape.font;
      context.textAlign = shape.centred ? "center" : "left";
      context.setLineDash([]);
      context.lineWidth = 4;
      context.strokeStyle = "rgba(0, 0, 0, 0.8)";
      context.strokeText(shape.text, shape.at.x, shape.at.y);
      context.fillText(shape.text, shape.at.x, shape.at.y);
    }
  }
}
