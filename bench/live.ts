import type { Frame } from "playwright-core";
import { PICTURES_PER_SECOND } from "../src/sample/recorder/clip.ts";
import { startSampleRecorder } from "../src/sample/recorder/recorder.ts";
import { atLeast, atMost, under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

const SECONDS = 60;

/** What `observe` notes. Moments are by the computer's clock, which frames and recorder share. */
declare const notes: { openedAt: number; drawn: Record<string, { at: number; picture: number }[]>; taps: number[] };

/** Runs before all else in the shell and in the tool. */
function observe() {
  const own: typeof notes = { openedAt: 0, drawn: {}, taps: [] };
  Object.assign(globalThis, { notes: own });
  addEventListener("message", ({ data }) => {
    if (data.posted?.send?.eventId === 2) own.openedAt = Date.now();
  });
  // The player may skip pictures, and then draws the newest: so they are counted as they come from the decoders.
  const decoded: number[] = [];
  globalThis.Worker = class extends Worker {
    constructor(...options: ConstructorParameters<typeof Worker>) {
      super(...options);
      this.addEventListener("message", ({ data }) => {
        if (data.w) decoded[data.index] = (decoded[data.index] ?? -1) + 1;
      });
    }
  };
  const { drawArrays } = WebGLRenderingContext.prototype;
  WebGLRenderingContext.prototype.drawArrays = function (...args) {
    drawArrays.apply(this, args);
    const { id } = this.canvas as HTMLCanvasElement;
    own.drawn[id] ??= [];
    own.drawn[id].push({ at: Date.now(), picture: decoded[Number(id.split("_")[1]) - 1] ?? Number.NaN });
  };
  addEventListener("pointerdown", ({ timeStamp }) =>
    requestAnimationFrame(() => own.taps.push(performance.now() - timeStamp)),
  );
}

/** The live view with the sample recorder's four cameras, tapped once a second. */
export async function benchLive(): Promise<string[]> {
  const recorder = await startSampleRecorder();
  const product = await startWithBrowser({ RECORDER: `127.0.0.1:${recorder.port}` });
  /** When the recorder began each stream, by the id of its canvas. */
  const beganAt: Record<string, number> = {};
  const watch = setInterval(() => {
    for (const ch of recorder.streaming) beganAt[`canvasVideo_${ch}`] ??= Date.now();
  }, 1);
  const page = await product.newPage();
  await page.addInitScript(observe);
  await page.goto(product.url);
  await page.click("[id$=btn-login]");
  await page.getByText("Live view", { exact: true }).first().click();
  const tool = (await (await page.waitForSelector("iframe")).contentFrame()) as Frame;
  await tool.waitForFunction(() => Object.keys(notes.drawn).length === 4);
  clearInterval(watch);

  const end = Date.now() + SECONDS * 1000;
  for (let tap = 0; Date.now() < end; tap++) {
    await tool.click(`[id$=videoChannel_${tap % 4}]`, { position: { x: 30, y: 40 } });
    await page.waitForTimeout(1000);
  }
  const { openedAt } = await page.evaluate(() => notes);
  const { drawn, taps } = await tool.evaluate(() => notes);
  await product.stop();
  await recorder.stop();

  const channels = Object.values(drawn).map((all) => all.map(({ at }) => at));
  const first = Math.min(...channels.map(([time = 0]) => time)) - openedAt;
  const rate = Math.min(
    ...channels.map((times) => ((times.length - 1) * 1000) / ((times.at(-1) ?? 0) - (times[0] ?? 0))),
  );
  // From the recorder, which sends one picture ahead, to the canvas. The first second has the limit of the first picture.
  const delays = Object.entries(drawn).flatMap(([id, all]) =>
    all
      .map(({ at, picture }) => at - (beganAt[id] ?? 0) - ((picture - 1) * 1000) / PICTURES_PER_SECOND)
      .slice(PICTURES_PER_SECOND),
  );
  return [
    `Live view: first picture ${atMost(first, " ms", 400)} after the streams were asked for`,
    `Live view: four channels for ${SECONDS} s at ${atLeast(Math.round(rate), " pictures a second", PICTURES_PER_SECOND)}, ` +
      `at worst ${atMost(Math.max(...delays), " ms behind", 300)}, ` +
      `slowest tap ${under(Math.max(...taps), " ms", 50)}`,
  ];
}
