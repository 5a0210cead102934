import { spawn } from "node:child_process";
import { once } from "node:events";
import { chromium } from "playwright-core";
import type { TestProject } from "vitest/node";
import { findChromium } from "../scripts/chromium.mjs";

/** Starts the built product on a free port, and one browser for all test files. */
export default async function setup(project: TestProject) {
  // First, as a browser that can't start must not leave a server behind.
  const browser = await chromium.launchServer({ executablePath: findChromium(), args: ["--disable-quic"] });
  const server = spawn(process.execPath, ["dist/server/start.js"], {
    env: { ...process.env, PORT: "0", RECORDER: "" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let printed = "";
  server.stdout.on("data", (text) => {
    printed += text;
  });
  while (!/Open http\S+/.test(printed)) await once(server.stdout, "data", { signal: AbortSignal.timeout(10_000) });
  project.provide("url", /Open (http\S+)/.exec(printed)?.[1] ?? "");
  project.provide("browser", browser.wsEndpoint());

  return async () => {
    await browser.close();
    server.kill();
  };
}

declare module "vitest" {
  interface ProvidedContext {
    url: string;
    browser: string;
  }
}
