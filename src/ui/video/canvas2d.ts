/** BT.601 with limited range. The rest is that of a canvas, so that nothing else changes the colours. */
const colorSpace = { matrix: "smpte170m", fullRange: false, primaries: "bt709", transfer: "iec61966-2-1" } as const;

/** The shares of a canvas's width and height that a picture takes when it keeps its aspect ratio. */
export function containedIn(canvas: HTMLCanvasElement, width: number, height: number) {
  const ratio = width / height / (canvas.width / canvas.height);
  return { x: Math.min(1, ratio), y: Math.min(1, 1 / ratio) };
}

/** For a canvas without WebGL. Gives null where the browser has no way to draw decoded pictures on it. */
export const get2D = (canvas: HTMLCanvasElement) => ("VideoFrame" in globalThis ? canvas.getContext("2d") : null);

/** Draws a decoded picture (planar YUV 4:2:0), between black bars if it is contained. */
export function draw2D(
  context: CanvasRenderingContext2D,
  picture: Uint8Array,
  codedWidth: number,
  codedHeight: number,
  contain: boolean,
) {
  const { canvas } = context;
  const { width, height } = canvas;
  const { x, y } = contain ? containedIn(canvas, codedWidth, codedHeight) : { x: 1, y: 1 };
  const frame = new VideoFrame(picture, { format: "I420", codedWidth, codedHeight, timestamp: 0, colorSpace });
  context.fillRect(0, 0, width, height);
  context.drawImage(frame, (width * (1 - x)) / 2, (height * (1 - y)) / 2, width * x, height * y);
  frame.close();
}
