import type { TestProject } from "vitest/node";
import { provideChromium, provideSafari } from "../scripts/browsers.mjs";
import { runProduct } from "./product.ts";
import { startSafari } from "./safari.ts";

/** Whether Safari's engine can be driven here. On a Mac, which asks for leave, only a try tells. */
async function hasSafari() {
  provideSafari();
  try {
    await (await startSafari()).end();
    return true;
  } catch (error) {
    const lack = `Safari's engine takes WebKitWebDriver and Xvfb, or on a Mac "safaridriver --enable" (${error})`;
    if (process.env.CI) throw new Error(lack);
    console.warn(`src/safari.e2e.ts is left out: ${lack}`);
    return false;
  }
}

/** Brings the browsers, and starts the product that the test files share. */
export default async function setup(project: TestProject) {
  provideChromium();
  project.provide("hasSafari", await hasSafari());
  const product = await runProduct();
  project.provide("url", product.url);
  return () => product.stop();
}

declare module "vitest" {
  interface ProvidedContext {
    hasSafari: boolean;
    url: string;
  }
}
