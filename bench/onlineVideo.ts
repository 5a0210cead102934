/*
 * Times the online live view from a tap until tiles are live, for one channel and for four, and
 * the start of the H.265 fallback. `openClosed` first lets four tiles go live and then closes
 * them, so that the measured taps begin on a page that has already shown pictures. The tiles are
 * counted in the page, and the times of the fallback are read from its `__webrtcTrace`.
 */
import type { Frame } from "playwright-core";
import { chooseVehicle, logInToPlatform, openEntry } from "../test/steps.ts";
import { under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

declare const __webrtcTrace: Record<string, string[]>;

/** From a tap that asks for previews until this many tiles are live, in ms. */
const timeOfTap = (online: Frame, selector: string, tiles: number) =>
  online.evaluate(
    async ({ selector, tiles }) => {
      // The clock and the tap are both in the page, so the way between this process and the
      // browser is not counted. Looking every 5 ms adds a little to each figure.
      const began = performance.now();
      document.querySelector<HTMLElement>(selector)?.click();
      while (document.querySelectorAll(".live.on").length !== tiles) await new Promise((done) => setTimeout(done, 5));
      return Math.round(performance.now() - began);
    },
    { selector, tiles },
  );

/** The online live view of the sample platform, once it has shown pictures. */
export async function benchOnlineVideo(): Promise<string[]> {
  const product = await startWithBrowser();

  async function openClosed(plate: string) {
    const page = await product.newPage();
    await page.goto(product.url);
    await logInToPlatform(page);
    await chooseVehicle(page, plate);
    const online = await openEntry(page, "Live view", "home");
    await online.waitForFunction(() => document.querySelectorAll(".live.on").length === 4);
    await closeAll(online);
    return online;
  }
  // The switch works both ways: here it closes what is live, and the measurement for four taps it
  // to open all. So this is called while tiles are live.
  async function closeAll(online: Frame) {
    await online.click("[id$=videoSwitch]");
    await online.waitForTimeout(1000);
  }

  const online = await openClosed("137 BMF 02");
  const one = await timeOfTap(online, ".closed", 1);
  await closeAll(online);
  const four = await timeOfTap(online, "[id$=videoSwitch]", 4);
  // Closed before the second vehicle is opened, so that its streams don't run beside the next
  // measurement.
  await online.page().close();

  const withH265 = await openClosed("174 CAD 02");
  await timeOfTap(withH265, ".closed", 1);
  const trace = String(await withH265.evaluate(() => __webrtcTrace.play1));
  // Takes the first two marks of the fallback: "fallback a +120" and "fallback b +480" would give
  // 360 ms. If one is missing, the difference is NaN and the figure counts as missed.
  const [decided = Number.NaN, playing = Number.NaN] = [...trace.matchAll(/fallback \w+ \+(\d+)/g)].map(([, ms]) =>
    Number(ms),
  );
  await product.stop();
  return [
    `Online video: first picture ${under(one, " ms", 1000)} after the request for one channel, ` +
      `${under(four, " ms", 1000)} for four`,
    `Online video: the H.265 fallback shows ${under(playing - decided, " ms", 1000)} after it is decided`,
  ];
}
