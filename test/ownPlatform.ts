import { onTestFinished } from "vitest";
import { startSamplePlatform } from "../src/sample/platform/platform.ts";
import { openPage } from "./browser.ts";

/** A blank page, and a sample platform of its own that the product will take for its default server. */
export async function openPageWithPlatform() {
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  const page = await openPage("about:blank");
  // The pages learn the sample platform's address from a cookie.
  await page.addInitScript((port) => {
    Object.defineProperty(document, "cookie", { value: `platform-${location.port}=127.0.0.1:${port}` });
  }, platform.port);
  return { page, platform };
}
