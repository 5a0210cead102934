/*
 * Fills the sample platform with one large fleet, leads the product's page to its tree and returns
 * one line of timings. The clock runs inside the page: `afterReply` and `scroll` are handed to
 * `page.evaluate`, so they see only their arguments and the page's globals, such as `repliedAt`.
 * The steps build on each other, as the rows must be loaded before the list can be scrolled, and
 * the session must stand before the second view is opened.
 */
import type { Page } from "playwright-core";
import { companionPath } from "../src/protocol/companion.ts";
import { createVehicle, fleets } from "../src/sample/platform/fleet.ts";
import { startSamplePlatform } from "../src/sample/platform/platform.ts";
import { logInToPlatform, takePlatform } from "../test/steps.ts";
import { under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";
import { noteReplies } from "./replies.ts";

const VEHICLES = 5000;
const SELECT = "#pagesE-views-CarSelect-CarTreeSelect";

/** A fleet of 5,000 vehicles in the shell's tree: opened, scrolled and ticked. */
export async function benchTree(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  const platform = await startSamplePlatform();
  const [fleet] = fleets as [(typeof fleets)[0]];
  // Emptied in place, as the platform keeps using this same array.
  platform.vehicles.splice(0, Number.POSITIVE_INFINITY);
  for (let index = 0; index < VEHICLES; index++) platform.vehicles.push(createVehicle(fleet, index));

  await takePlatform(page, platform);
  // An init script runs only in documents that are loaded after it was added, so it has to come
  // before `goto`.
  await page.addInitScript(noteReplies, companionPath);
  await page.goto(product.url);
  await logInToPlatform(page);
  await page.click("#pages-components-SearchInput-btn-search");
  await page.waitForSelector("#src-views-carTree-item-1");

  // Row 19 lies below the screen's edge.
  const rows = ["#src-views-carTree-item-19", "#src-views-carTree-item-499"];
  const [first = Number.NaN, all = Number.NaN] = await afterReply(
    page,
    "#src-views-carTree-item-1",
    rows,
    fleet.region,
  );
  // While the toast's class is on the body the page takes no touches, so scrolling is measured
  // after it has gone.
  await page.waitForSelector("body:not(.van-toast--unclickable)");
  const frame = await page.evaluate(scroll);

  // Only the part after "#" changes, so the document stays loaded and keeps its globals.
  await page.evaluate((address) => location.assign(address), "#pagesE/views/CarSelect/CarTreeSelect?type=1");
  await page.waitForSelector(`${SELECT}-btn-checkbox-1`);
  const count = `${SELECT}-container-countValue`;
  // The tick counts as answered once the counter's text contains "5000".
  const [ticked = Number.NaN] = await afterReply(page, `${SELECT}-btn-checkbox-1`, [count], String(VEHICLES));

  await product.stop();
  await platform.close();
  return [
    `Tree with ${VEHICLES} vehicles: first screen of rows ${under(first, " ms", 200)} after the reply, ` +
      `all 500 after ${under(all, " ms", 2000)}, while the mask lies; ` +
      `95% of the frames of scrolling within ${under(frame, " ms", 50)}, ` +
      `fleet ticked ${under(ticked, " ms", 100)} after the reply`,
  ];
}

/** Taps, and gives the times from the service's reply until each of some elements is painted with a text. */
function afterReply(page: Page, tapped: string, selectors: string[], text: string): Promise<number[]> {
  return page.evaluate(
    async ({ tapped, selectors, text }) => {
      document.querySelector<HTMLElement>(tapped)?.click();
      const times: number[] = [];
      for (const selector of selectors) {
        // Looks once per frame. The selectors are awaited in turn, so a later one never gets a
        // smaller time than an earlier one.
        while (!document.querySelector(selector)?.textContent?.includes(text)) await new Promise(requestAnimationFrame);
        // The code above goes on before the frame is painted; a timer's callback comes after that.
        await new Promise((painted) => setTimeout(painted));
        times.push(performance.now());
      }
      return times.map((time) => Math.round(time - repliedAt));
    },
    { tapped, selectors, text },
  );
}

/** Flings the list to its end, and gives the time that 95% of the frames keep within. */
async function scroll(): Promise<number> {
  const list = document.querySelector("#src-views-carTree-btn-loadMore")?.parentElement as HTMLElement;
  const frames: number[] = [];
  let last = await new Promise(requestAnimationFrame);
  // `scrollTop` can be a fraction, so the end counts as reached from one pixel before it.
  while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
    list.scrollTop += 120;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - last);
    last = now;
  }
  // Of 100 frames sorted by length this takes index 95; without any frame the result is NaN.
  return Math.round(frames.sort((one, other) => one - other)[Math.floor(frames.length * 0.95)] ?? Number.NaN);
}
