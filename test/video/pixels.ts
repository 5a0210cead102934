import type { Frame } from "playwright-core";

/** The red, green and blue of a canvas or a video at a place, given as shares of its width and height. */
export const pixel = (frame: Frame, selector: string, x: number, y: number) =>
  frame.locator(selector).evaluate(
    (canvas: HTMLCanvasElement | HTMLVideoElement, place) => {
      const [width, height] =
        "videoWidth" in canvas ? [canvas.videoWidth, canvas.videoHeight] : [canvas.width, canvas.height];
      if (!width) return [];
      const context = new OffscreenCanvas(1, 1).getContext("2d");
      context?.drawImage(canvas, Math.floor(width * place.x), Math.floor(height * place.y), 1, 1, 0, 0, 1, 1);
      return [...(context?.getImageData(0, 0, 1, 1).data ?? [])].slice(0, 3);
    },
    { x, y },
  );

/** Whether a canvas shows the sample clip: blue sky over green grass. */
export async function showsRoad(frame: Frame, selector: string) {
  const [skyRed = 0, , skyBlue = 0] = await pixel(frame, selector, 0.8, 0.33);
  const [red = 0, green = 0, blue = 0] = await pixel(frame, selector, 0.05, 0.5);
  return skyBlue > skyRed + 30 && green > red + 15 && green > blue + 30;
}

/** A text that differs when the canvas shows another picture. */
export const pictureOf = (frame: Frame, selector: string) =>
  frame.locator(selector).evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
