/*
 * Times the download of one recording through the tool's page and weighs the file that it leaves
 * in the product's folder. The file's size gives the speed, but the limit is on the share of the
 * recorder's sending rate that was reached.
 */
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { DOWNLOAD_SPEED } from "../src/sample/recorder/recorder.ts";
import { atLeast } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

/** The half hour from 07:30:00. */
const SECONDS = 1800;

/** A recording of the sample recorder, from the tap on its button until the row says that it is saved. */
export async function benchDownload(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  await page.goto(product.url);
  await page.click("[id$=btn-login]");
  await page.getByText("Playback", { exact: true }).first().click();
  const tool = page.frameLocator("iframe");
  await tool.locator("[id$=btn-search]").click();
  const button = tool.locator("[id*=videoItem]", { hasText: "07:30:00～" }).first().getByRole("button");
  await button.click();
  // The clock starts once the click has gone through, so the search and the wait for the button
  // are left out.
  const began = performance.now();
  await button.getByText("Download Completed").waitFor({ timeout: 300_000 });
  const seconds = (performance.now() - began) / 1000;

  const folder = join(product.files, "MDVR", "video");
  // Takes the first name in the folder, so the folder must hold nothing but this download.
  const megabytes = statSync(join(folder, readdirSync(folder)[0] ?? "")).size / 1e6;
  await product.stop();
  // At the sending rate the recording takes SECONDS / DOWNLOAD_SPEED seconds. If the speed were
  // 10, that would be 180 s, and a download of 240 s would reach 75%.
  const share = Math.round((SECONDS / DOWNLOAD_SPEED / seconds) * 100);
  return [
    `Download: ${megabytes.toFixed(1)} MB at ${(megabytes / seconds).toFixed(2)} MB/s, ` +
      `${atLeast(share, "%", 50)} of the rate at which the recorder sends`,
  ];
}
