/*
 * Drags a corner of an alarm zone in a real browser and checks that its new place reaches the
 * recorder and is drawn again when the page is reopened. Corners are given in the recorder's 704
 * by 576 picture, turned into screen positions for the drag, and looked up on the canvas by
 * colour.
 */
import type { Frame, Page } from "playwright-core";
import { expect, test } from "vitest";
import { logInToRecorder, openEntry, openPage, startProduct } from "../../../test/browser.ts";
import { showsRoad } from "../../../test/video/pixels.ts";
import type { Point } from "./kit/points.ts";

async function dragWithFinger(page: Page, from: Point, to: Point) {
  const session = await page.context().newCDPSession(page);
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [from] });
  await session.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [to] });
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

async function dragWithMouse({ mouse }: Page, from: Point, to: Point) {
  await mouse.move(from.x, from.y);
  await mouse.down();
  await mouse.move(to.x, to.y, { steps: 5 });
  await mouse.up();
}

/** Whether the canvas shows a handle at this point of the recorder's picture. */
const hasHandle = (tool: Frame, point: Point) =>
  tool.locator("#canvasPaint").evaluate((canvas: HTMLCanvasElement, { x, y }) => {
    // A handle is told by its blue value; without a context that value is NaN and the answer is
    // false.
    const pixel = canvas.getContext("2d")?.getImageData((x / 704) * canvas.width, (y / 576) * canvas.height, 1, 1);
    return Number(pixel?.data[2]) > 100;
  }, point);

test.each([
  ["a finger on the turned page", { hasTouch: true, deviceScaleFactor: 2 }, dragWithFinger],
  ["the mouse in a wide window", { viewport: { width: 1280, height: 720 } }, dragWithMouse],
])("a zone that was dragged with %s is there on return", async (_, device, drag) => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url, device);
  await logInToRecorder(page);
  const tool = await openEntry(page, "Reversing camera");
  const openZone = async () => {
    await tool.getByText("Passage 4").waitFor();
    await tool.getByRole("button", { name: "Set area" }).click();
  };
  const [from, to] = [
    { x: 242, y: 240 },
    { x: 200, y: 100 },
  ];
  await openZone();
  await expect.poll(() => hasHandle(tool, from)).toBe(true);
  // Without a picture nothing can be dragged.
  await expect.poll(() => showsRoad(tool, "#canvasVideo")).toBe(true);
  await tool.locator("#canvasPaint").hover();

  // On a canvas taller than wide the picture is turned: in a box of 360 by 640, the corner 242,240
  // lies 360 * (1 - 240 / 576) = 210 across and 640 * 242 / 704 = 220 down.
  const { x = 0, y = 0, width = 0, height = 0 } = (await tool.locator("#canvasPaint").boundingBox()) ?? {};
  const onScreen = (point: Point) =>
    width < height
      ? { x: x + width * (1 - point.y / 576), y: y + (height * point.x) / 704 }
      : { x: x + (width * point.x) / 704, y: y + (height * point.y) / 576 };
  await drag(page, onScreen(from), onScreen(to));
  await expect.poll(() => hasHandle(tool, to)).toBe(true);
  await tool.getByRole("button", { name: "Save" }).click();
  // The drag goes through screen pixels, so the stored corner may be one unit off 200*100.
  await expect.poll(() => recorder.vehicle.query("$REARZONEPOS")).toMatch(/,(199|20[01])\*(99|10[01]),50[345]\*\d+;/);

  await tool.locator("[id$=btn-back]").click();
  await openZone();
  await expect.poll(() => hasHandle(tool, to)).toBe(true);
  // One look is enough here, because the poll before it has already waited for the new drawing.
  expect(await hasHandle(tool, from)).toBe(false);
});
