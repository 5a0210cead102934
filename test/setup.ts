import { chromium } from "playwright-core";
import type { TestProject } from "vitest/node";
import { launchOptions } from "./launch.ts";
import { runProduct } from "./product.ts";

/** Starts one browser and one product for all test files. */
export default async function setup(project: TestProject) {
  // First, as a browser that can't start must not leave a server behind.
  const browser = await chromium.launchServer(launchOptions);
  const product = await runProduct();
  project.provide("url", product.url);
  project.provide("browser", browser.wsEndpoint());

  return async () => {
    await browser.close();
    await product.stop();
  };
}

declare module "vitest" {
  interface ProvidedContext {
    url: string;
    browser: string;
  }
}
