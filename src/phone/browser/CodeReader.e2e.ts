import { type Browser, chromium, type Page } from "playwright-core";
import { createServer, type ViteDevServer } from "vite";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import type { Read } from "../../../test/codeReader.ts";

let server: ViteDevServer;
let browser: Browser;
let page: Page;
declare const read: Read;

beforeAll(async () => {
  server = await createServer({ logLevel: "error", server: { port: 0 }, optimizeDeps: { noDiscovery: true } });
  await server.listen();
  browser = await chromium.connect(inject("browser"));
  page = await browser.newPage();
  const body = '<body><script type="module" src="/test/codeReader.ts"></script>';
  await page.route("**/fixture", (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto(new URL("fixture", server.resolvedUrls?.local[0]).href, { timeout: 0 });
});
afterAll(async () => {
  await browser?.close();
  await server?.close();
});

test("a code is read from a stored picture, and none from an empty one", async () => {
  expect(await page.evaluate(() => read.picture("CM0123456789АБ"))).toBe("CM0123456789АБ");
  expect(await page.evaluate(() => read.emptyPicture())).toBe(null);
});

test("a code is read from the camera, which is off afterwards", async () => {
  expect(await page.evaluate(() => read.camera("CM0123"))).toEqual(["CM0123", true]);
  expect(await page.evaluate(() => read.refusedCamera())).toBe("auth deny");
});
