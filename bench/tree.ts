import type { Page } from "playwright-core";
import { requestPath } from "../src/protocol/companion.ts";
import { encodeMessage } from "../src/protocol/platform/messages.ts";
import { services } from "../src/protocol/platform/services.ts";
import { logInToPlatform } from "../test/steps.ts";
import { under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

const VEHICLES = 5000;
const SELECT = "#pagesE-views-CarSelect-CarTreeSelect";

const vehicles = Array.from({ length: VEHICLES }, (_, index) => ({
  id: 8_000_000 + index,
  parentId: 2,
  text: `${1000 + index} ABC 02`,
  groupType: 2 as const,
  deviceId: `0139${40_000_000 + index}`,
  deviceState: index % 2,
  deviceIsLocated: 1,
}));

/** A fleet of 5,000 vehicles in the shell's tree: opened, scrolled and ticked. */
export async function benchTree(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  const { getCarTree, getTreeNodeChildData } = services;

  await page.goto(product.url);
  await logInToPlatform(page);
  await page.click("#pages-components-SearchInput-btn-search");
  await page.waitForSelector("#src-views-carTree-item-0");

  await answer(page, encodeMessage(getCarTree.decode, { treeNodeArray: vehicles }));
  // Row 19 lies below the screen's edge.
  const rows = ["#src-views-carTree-item-19", "#src-views-carTree-item-499"];
  const [first = Number.NaN, all = Number.NaN] = await afterReply(page, "#src-views-carTree-item-0", rows, "ABC");
  await page.waitForSelector("body:not(.van-toast--unclickable)");
  const frame = await page.evaluate(scroll);

  await page.evaluate((address) => location.assign(address), "#pagesE/views/CarSelect/CarTreeSelect?type=1");
  await page.waitForSelector(`${SELECT}-btn-checkbox-0`);
  await answer(page, encodeMessage(getTreeNodeChildData.decode, { deviceInfoArray: vehicles }));
  const count = `${SELECT}-container-countValue`;
  const [ticked = Number.NaN] = await afterReply(page, `${SELECT}-btn-checkbox-0`, [count], String(VEHICLES));

  await product.stop();
  return [
    `Tree with ${VEHICLES} vehicles: first screen of rows ${under(first, " ms", 200)} after the reply, ` +
      `all 500 after ${under(all, " ms", 2000)}, while the mask lies; ` +
      `95% of the frames of scrolling within ${under(frame, " ms", 50)}, ` +
      `fleet ticked ${under(ticked, " ms", 100)} after the reply`,
  ];
}

/** The next reply of the platform gets this body on its way through the companion. */
const answer = (page: Page, body: Uint8Array) =>
  page.route(
    `**${requestPath}`,
    async (route) => {
      const headers = { ...(await route.fetch()).headers(), "content-length": String(body.length) };
      await route.fulfill({ headers, body: Buffer.from(body) });
    },
    { times: 1 },
  );

/** Taps, and gives the times from the service's reply until each of some elements is painted with a text. */
function afterReply(page: Page, tapped: string, selectors: string[], text: string): Promise<number[]> {
  return page.evaluate(
    async ({ url, tapped, selectors, text }) => {
      performance.clearResourceTimings();
      document.querySelector<HTMLElement>(tapped)?.click();
      const times: number[] = [];
      for (const selector of selectors) {
        while (!document.querySelector(selector)?.textContent?.includes(text)) await new Promise(requestAnimationFrame);
        await new Promise((painted) => setTimeout(painted));
        times.push(performance.now());
      }
      const requests = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
      const replied = Number(requests.findLast(({ name }) => name.includes(url))?.responseEnd);
      return times.map((time) => Math.round(time - replied));
    },
    { url: requestPath, tapped, selectors, text },
  );
}

/** Flings the list to its end, and gives the time that 95% of the frames keep within. */
async function scroll(): Promise<number> {
  const list = document.querySelector("#src-views-carTree-btn-loadMore")?.parentElement as HTMLElement;
  const frames: number[] = [];
  let last = await new Promise(requestAnimationFrame);
  while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
    list.scrollTop += 120;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - last);
    last = now;
  }
  return Math.round(frames.sort((one, other) => one - other)[Math.floor(frames.length * 0.95)] ?? Number.NaN);
}
