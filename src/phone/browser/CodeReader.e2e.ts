/*
 * Reads codes in a real Chromium, from stored pictures and from a camera. A Vite server delivers
 * the helper module to an otherwise empty page, and each test calls that module's functions inside
 * this one page, which all tests share.
 */
import { type Browser, chromium, type Page } from "playwright-core";
import { createServer, type ViteDevServer } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Read } from "../../../test/codeReader.ts";
import { launchOptions } from "../../../test/launch.ts";

let server: ViteDevServer;
let browser: Browser;
let page: Page;
/**
 * Exists only in the page: the callbacks given to `page.evaluate` run there, so this declaration
 * is for the type checker alone.
 */
declare const read: Read;

beforeAll(async () => {
  // Port 0 takes any free port. Without discovery, Vite doesn't bundle a dependency it meets late
  // and reload the page in the middle of a test.
  server = await createServer({ logLevel: "error", server: { port: 0 }, optimizeDeps: { noDiscovery: true } });
  await server.listen();
  browser = await chromium.launch(launchOptions);
  page = await browser.newPage();
  const body = '<body><script type="module" src="/test/codeReader.ts"></script>';
  // Requests to other hosts fail, so the reader has to manage with what the local server delivers.
  await page.route(
    ({ hostname }) => !["localhost", "127.0.0.1"].includes(hostname),
    (route) => route.abort(),
  );
  await page.route("**/fixture", (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto(new URL("fixture", server.resolvedUrls?.local[0]).href, { timeout: 0 });
});
afterAll(async () => {
  // Either may be unset if the setup failed early.
  await browser?.close();
  await server?.close();
});

// The Cyrillic letters need more than ASCII. A code askew by 15° is beyond a nearly level one: of
// the `TURNS` in codes.ts, one by 16° leaves it 1° off.
test.each([
  ["QRCode", "CM0123456789АБ", 2],
  ["Code128", "X5PRO249100791901A7C", 2],
  ["Code128", "X5PRO249100791901A7C", -15],
  ["Code39", "CM02405091000000", 2],
  ["DataMatrix", "CM02405091000000", 2],
  ["PDF417", "CM02405091000000", 2],
] as const)("a %s in the middle of a stored picture is read: %s, turned by %i°", async (scanType, result, turn) => {
  const label = [result, scanType, turn] as const;
  const scan = await page.evaluate((label) => read.picture(...label), label);
  expect(scan).toMatchObject({ result, scanType });
});

test("an empty picture holds no code", async () => {
  expect(await page.evaluate(() => read.emptyPicture())).toBe(null);
});

test("a code is read from the camera, which is off afterwards", async () => {
  expect(await page.evaluate(() => read.camera("CM0123", "Code128"))).toEqual(["CM0123", true]);
  expect(await page.evaluate(() => read.camera("CM0456", "Code128", 2, 300))).toEqual(["CM0456", true]);
  expect(await page.evaluate(() => read.refusedCamera())).toBe("auth deny");
});
