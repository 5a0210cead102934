import { mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { DOWNLOAD_SPEED } from "../src/sample/recorder/recorder.ts";
import { launchOptions } from "../test/launch.ts";
import { atLeast } from "./limits.ts";
import { startProduct } from "./product.ts";

/** The half hour from 07:30:00. */
const SECONDS = 1800;

/** A recording of the sample recorder, from the tap on its button until the row says that it is saved. */
export async function benchDownload(): Promise<string[]> {
  const files = mkdtempSync(join(tmpdir(), "bench-download-"));
  const product = await startProduct({ FILES: files });
  const browser = await chromium.launch(launchOptions);
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "en" });
  await page.goto(product.url);
  await page.click("[id$=btn-login]");
  await page.getByText("Playback", { exact: true }).first().click();
  const tool = page.frameLocator("iframe");
  await tool.locator("[id$=btn-search]").click();
  const button = tool.locator("[id*=videoItem]", { hasText: "07:30:00～" }).first().getByRole("button");
  await button.click();
  const began = performance.now();
  await button.getByText("Download Completed").waitFor({ timeout: 300_000 });
  const seconds = (performance.now() - began) / 1000;

  const folder = join(files, "MDVR", "video");
  const megabytes = statSync(join(folder, readdirSync(folder)[0] ?? "")).size / 1e6;
  await browser.close();
  product.stop();
  rmSync(files, { recursive: true });
  const share = Math.round((SECONDS / DOWNLOAD_SPEED / seconds) * 100);
  return [
    `Download: ${megabytes.toFixed(1)} MB at ${(megabytes / seconds).toFixed(2)} MB/s, ` +
      `${atLeast(share, "%", 50)} of the rate at which the recorder sends`,
  ];
}
