import type { TestProject } from "vitest/node";
import { provideChromium } from "../scripts/chromium.mjs";
import { runProduct } from "./product.ts";

/** Brings the browser, and starts the product that the test files share. */
export default async function setup(project: TestProject) {
  provideChromium();
  const product = await runProduct();
  project.provide("url", product.url);
  return () => product.stop();
}

declare module "vitest" {
  interface ProvidedContext {
    url: string;
  }
}
