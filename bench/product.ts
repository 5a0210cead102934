import { type BrowserContextOptions, chromium } from "playwright-core";
import { launchOptions, newPage } from "../test/launch.ts";
import { runProduct } from "../test/product.ts";

/**
 * Starts the built product with its samples, and a browser for it: each new page is a blank one of a phone's size, with
 * empty storage. Both end with this process at the latest.
 */
export async function startWithBrowser(settings: Record<string, string> = {}) {
  const product = await runProduct(settings);
  process.on("exit", product.stop);
  const browser = await chromium.launch(launchOptions);
  return {
    ...product,
    newPage: (options: BrowserContextOptions = {}) => newPage(browser, options),
    async stop() {
      await browser.close();
      process.off("exit", product.stop);
      await product.stop();
    },
  };
}
