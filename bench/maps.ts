/*
 * Measures the weight of the position page's scripts and the speed of the track page, for one
 * vehicle of the sample fleet. Both use the same page after one login, and the position page is
 * left before the track page is opened. `noteReplies` has to be installed before the page loads,
 * as it replaces `WebSocket` and sets the `repliedAt` from which the track's drawing is timed.
 */
import type { Page } from "playwright-core";
import { companionPath } from "../src/protocol/companion.ts";
import { createFleet } from "../src/sample/platform/fleet.ts";
import { chooseVehicle, logInToPlatform, openEntry } from "../test/steps.ts";
import { atMost, under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";
import { noteReplies } from "./replies.ts";
import { scripts, weigh } from "./scripts.ts";

const FRAMES = 300;
const PANEL = "#src-views-trackPlay-modules-map-btn";

/** The position page's weight, and three days' track of a recorder that reports every 5 s. */
export async function benchMaps(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  await page.addInitScript(noteReplies, companionPath);
  await page.goto(product.url);
  await logInToPlatform(page);
  const vehicle = createFleet().find(({ fleet, ignition }) => ignition && fleet.text.includes("long haul"));
  await chooseVehicle(page, vehicle?.deviceName);
  const lines = [await weighPosition(page), await playTrack(page)];
  await product.stop();
  return lines;
}

async function weighPosition(page: Page): Promise<string> {
  const frame = await openEntry(page, "Live position", "home");
  await frame.waitForSelector(".leaflet-marker-icon");
  const known = await page.evaluate(scripts);
  // Scripts that the shell has loaded too are taken out, so what is weighed is what this page
  // adds.
  const own = (await frame.evaluate(scripts)).filter((name) => !known.includes(name));
  await frame.click(".van-nav-bar__left");
  // The next entry is opened from the shell, so the old frame has to be gone first.
  await page.locator("iframe").waitFor({ state: "detached" });
  return `JavaScript of the position page beyond the shell's, gzipped: ${atMost(await weigh(own), " KB", 120)}`;
}

async function playTrack(page: Page): Promise<string> {
  const frame = await openEntry(page, "Track playback", "home");
  await frame.click("#src-views-trackPlay-btn-quickTime-7");
  await frame.click("#src-views-trackPlay-btn-search");
  const drawn = await frame.evaluate(async () => {
    while (!document.querySelector(".leaflet-overlay-pane canvas")) await new Promise(requestAnimationFrame);
    // The timeout set in an animation frame runs after that frame's painting, so the time includes
    // the painting of the track.
    await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    return Math.round(performance.now() - repliedAt);
  });
  // Keeps what follows the last slash: "12 / 51840" would give "51840".
  const records = (await frame.innerText(`${PANEL}-slider`)).replace(/^.*\/\s*/s, "").trim();

  const speed = frame.locator(`${PANEL}-moveSpeed .van-slider`);
  // A click 2 px from the slider's right end sets the highest speed.
  await speed.click({ position: { x: ((await speed.boundingBox())?.width ?? 0) - 2, y: 2 } });
  await frame.click(`${PANEL}-play`);
  const gaps = await frame.evaluate(async (count) => {
    const times: number[] = [];
    // Takes one time more than `count`, as 301 times make 300 gaps.
    while (times.length <= count) times.push(await new Promise(requestAnimationFrame));
    return times.slice(1).map((time, index) => time - (times[index] ?? 0));
  }, FRAMES);
  // Index 285 of the 300 sorted gaps: 95% of them come before it.
  const slow = Math.round(gaps.sort((one, other) => one - other)[Math.floor(FRAMES * 0.95)] ?? 0);
  return (
    `Track of ${records} records: drawn ${under(drawn, " ms", 1500)} after the reply, ` +
    `95% of the frames at full playback speed within ${atMost(slow, " ms", 50)}`
  );
}
