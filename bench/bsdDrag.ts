/*
 * Measures how long a canvas takes to redraw while a handle on it is dragged with the mouse.
 * `observe` is installed before the page's own scripts and wraps `arc` and `drawArrays`, so that
 * each frame fills its own `notes`. The bench waits until the tool's frame has drawn a handle and
 * video, drags from that handle, and then reads the times back from the same frame.
 */
import type { Frame } from "playwright-core";
import { under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

const MOVES = 300;

/** What `observe` notes: the ms from each move to the end of its drawing, and where the last handle was drawn. */
declare const notes: { times: number[]; handle: [number, number] | undefined; hasVideo: boolean };

function observe() {
  const own: typeof notes = { times: [], handle: undefined, hasVideo: false };
  Object.assign(globalThis, { notes: own });
  let movedAt: number | undefined;
  function noteMove({ buttons }: PointerEvent) {
    // A move with no button held clears the mark, so the drawing that follows a mere hover is not
    // timed.
    movedAt = buttons ? performance.now() : undefined;
  }
  addEventListener("pointermove", noteMove, true);
  const { arc } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.arc = function (...args) {
    arc.apply(this, args);
    own.handle = [args[0], args[1]];
    // The first arc after a move takes the mark, so a drawing with several arcs gives one time.
    // Moves that come before the next drawing overwrite the mark and together count once, from the
    // latest.
    const began = movedAt;
    movedAt = undefined;
    // The microtask waits until the drawing code has returned, so the time covers the whole
    // synchronous drawing and not just its first arc.
    if (began !== undefined) queueMicrotask(() => own.times.push(performance.now() - began));
  };
  const { drawArrays } = WebGLRenderingContext.prototype;
  WebGLRenderingContext.prototype.drawArrays = function (...args) {
    drawArrays.apply(this, args);
    own.hasVideo = true;
  };
}

/** The outermost side of a blind-spot camera's zones, dragged to and fro over live video on a dense, turned screen. */
export async function benchBsdDrag(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage({ deviceScaleFactor: 3 });
  await page.addInitScript(observe);
  await page.goto(product.url);
  await page.click("[id$=btn-login]");
  await page.locator(".van-tabbar-item").nth(1).click();
  await page.getByText("BSD1", { exact: true }).filter({ visible: true }).first().click();
  const tool = (await (await page.waitForSelector("iframe")).contentFrame()) as Frame;
  await tool.waitForFunction(() => notes.handle && notes.hasVideo);
  await tool.hover("#canvasPaint");

  const [x = 0, y = 0] = (await tool.evaluate(() => notes.handle)) ?? [];
  const box = (await tool.locator("#canvasPaint").boundingBox()) ?? { x: 0, y: 0, width: 0 };
  // The canvas is shown turned by a quarter: its x runs down the screen and its y from the right
  // edge leftwards. In a box at 0, 0 that is 300 wide, a handle drawn at (40, 100) lies on the
  // screen at (200, 40).
  const moveBy = (offset: number) => page.mouse.move(box.x + box.width - y, box.y + x + offset);
  await moveBy(0);
  await page.mouse.down();
  for (let move = 1; move <= MOVES; move++) await moveBy(30 * Math.sin(move / 5));
  const times = (await tool.evaluate(() => notes.times)).toSorted((a, b) => a - b);
  await product.stop();

  if (times.length < MOVES / 2) throw new Error(`${times.length} of ${MOVES} moves were drawn`);
  // With 300 sorted times, a share of 0.99 reads index 297, the third slowest.
  const rank = (share: number) => Number(times[Math.floor(times.length * share)]);
  return [
    `BSD canvas: ${rank(0.5).toFixed(1)} ms from a move to its redraw, 99 in 100 within ${under(rank(0.99), " ms", 8)}`,
  ];
}
