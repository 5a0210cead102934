import type { TestProject } from "vitest/node";
import { runProduct } from "./product.ts";

/** Starts the product that the test files share. */
export default async function setup(project: TestProject) {
  const product = await runProduct();
  project.provide("url", product.url);
  return () => product.stop();
}

declare module "vitest" {
  interface ProvidedContext {
    url: string;
  }
}
