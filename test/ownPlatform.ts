import type { BrowserContextOptions } from "playwright-core";
import { onTestFinished } from "vitest";
import { startSamplePlatform } from "../src/sample/platform/platform.ts";
import { openPage } from "./browser.ts";
import { takePlatform } from "./steps.ts";

/** A blank page, and a sample platform of its own that the product will take for its default server. */
export async function openPageWithPlatform(options?: BrowserContextOptions, isGuarded?: boolean) {
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  const page = await openPage("about:blank", options, isGuarded);
  await takePlatform(page, platform);
  return { page, platform };
}
