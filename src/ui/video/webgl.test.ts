/*
 * Checks the corner sizes that the renderer uploads for a picture, using a fake WebGL context that
 * records the first x and y of each buffer upload.
 */
import { expect, test } from "vitest";
import { WebGLPlayer } from "./webgl.ts";

/** A renderer on a canvas whose context only notes the shapes of the picture. */
function rendererOn(width: number, height: number, contain: boolean) {
  const shapes: number[][] = [];
  // Every other call answers true, so created buffers and the link status count as present; only
  // `isContextLost` answers false, or setup would stop early.
  const gl = new Proxy(
    { bufferData: (_: unknown, values: Float32Array) => shapes.push([values[0] as number, values[1] as number]) },
    { get: (target, name) => (name === "bufferData" ? target.bufferData : () => name !== "isContextLost") },
  );
  const canvas = Object.assign(new EventTarget(), {
    width,
    height,
    getContext: () => gl,
  }) as unknown as HTMLCanvasElement;
  const renderer = new WebGLPlayer(canvas, { contain }, () => {});
  // Construction already uploaded the full quad and the texture coordinates.
  shapes.length = 0;
  const draw = (w: number, h: number) =>
    renderer.renderFrame(new Uint8Array((w * h * 3) / 2), w, h, w * h, (w * h) / 4);
  return { renderer, shapes, draw };
}

// In the first row the picture is 400 wide and 225 high, and 225 / 400 = 0.5625.
test.each([
  [400, 400, 1280, 720, [1, 0.5625]],
  [300, 600, 1280, 720, [1, 0.28125]],
  [400, 400, 720, 1280, [0.5625, 1]],
  [640, 360, 1280, 720, [1, 1]],
])("on a canvas of %i × %i a picture of %i × %i keeps its aspect ratio", (width, height, w, h, shape) => {
  const { shapes, draw } = rendererOn(width, height, true);
  draw(w, h);
  // The same shape again must upload nothing.
  draw(w, h);
  expect(shapes).toEqual([shape]);
});

test("fill takes the whole canvas at once, contain comes back with the next picture", () => {
  const { renderer, shapes, draw } = rendererOn(400, 400, true);
  draw(1280, 720);
  renderer.setContain(false);
  draw(1280, 720);
  // Only forgets the last shape; the upload waits for the next draw, which knows the picture's
  // size.
  renderer.setContain(true);
  draw(1280, 720);
  expect(shapes).toEqual([
    [1, 0.5625],
    [1, 1],
    [1, 0.5625],
  ]);
});
