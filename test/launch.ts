import type { Browser, BrowserContextOptions } from "playwright-core";
import { findChromium } from "../scripts/browsers.mjs";

/** How long one step may take on a busy machine, in ms. */
export const PATIENCE = 180_000;

const phone = { viewport: { width: 390, height: 844 }, locale: "en" };

/** How tests and benchmarks start Chromium. */
export const launchOptions = {
  executablePath: findChromium(),
  args: [
    "--disable-quic",
    // Without a graphics card, composing a page through the emulated one costs many times more than the page itself.
    "--disable-gpu-compositing",
    "--use-fake-device-for-media-stream",
    "--use-fake-ui-for-media-stream",
    "--allow-loopback-in-peer-connection",
  ],
};

/** Tests and benchmarks are faster than people, and mean each tap and each key. */
export function countAll() {
  for (const name of ["lastTap", "lastFocus"])
    Object.defineProperty(window, name, { get: () => undefined, set: () => {} });
}

/**
 * A blank page of a phone's size, with empty storage. `isGuarded`: a second tap or a key that is a slip presses
 * nothing, as for a user.
 */
export async function newPage(browser: Browser, options: BrowserContextOptions = {}, isGuarded = false) {
  const page = await browser.newPage({ ...phone, ...options });
  if (!isGuarded) await page.addInitScript(countAll);
  return page;
}
