import { findChromium } from "../scripts/chromium.mjs";

/** The window of tests and benchmarks. */
export const phone = { viewport: { width: 390, height: 844 }, locale: "en" };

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
