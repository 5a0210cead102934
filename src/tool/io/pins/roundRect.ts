/** Gives the canvas of an older web view its rounded rectangle, with one radius for all corners. */
export function addRoundRect() {
  const canvas = globalThis.CanvasRenderingContext2D?.prototype;
  if (!canvas) return;
  canvas.roundRect ??= function (this: CanvasRenderingContext2D, x, y, w, h, radius) {
    const r = Math.min(Number(radius), w / 2, h / 2);
    this.moveTo(x + r, y);
    this.lineTo(x + w - r, y);
    this.quadraticCurveTo(x + w, y, x + w, y + r);
    this.lineTo(x + w, y + h - r);
    this.quadraticCurveTo(x + w, y + h, x + w - r, y + h);
    this.lineTo(x + r, y + h);
    this.quadraticCurveTo(x, y + h, x, y + h - r);
    this.lineTo(x, y + r);
    this.quadraticCurveTo(x, y, x + r, y);
    this.closePath();
    return this;
  };
}
