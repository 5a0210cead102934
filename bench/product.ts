import { type BrowserContextOptions, chromium } from "playwright-core";
import { launchOptions, phone } from "../test/launch.ts";
import { runProduct } from "../test/product.ts";

/** Starts the built product with its samples. It ends with this process at the latest. */
export async function startProduct(settings: Record<string, string> = {}) {
  const product = await runProduct(settings);
  const stop = () => {
    process.off("exit", stop);
    return product.stop();
  };
  process.on("exit", stop);
  return { ...product, stop };
}

/** The product and a browser for it. Each new page is a blank one of a phone's size, with empty storage. */
export async function startWithBrowser(settings: Record<string, string> = {}) {
  const product = await startProduct(settings);
  const browser = await chromium.launch(launchOptions);
  return {
    ...product,
    newPage: (options: BrowserContextOptions = {}) => browser.newPage({ ...phone, ...options }),
    stop: () => browser.close().then(product.stop),
  };
}
