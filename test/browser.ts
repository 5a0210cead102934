import { type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { inject, onTestFinished } from "vitest";
import { registration } from "../src/sample/recorder/commands/registration.ts";
import { SampleRecorder, startSampleRecorder } from "../src/sample/recorder/recorder.ts";
import { launchOptions, newPage, PATIENCE } from "./launch.ts";
import { ownLoopbackAddress, runProduct } from "./product.ts";

export * from "./steps.ts";

/**
 * A product with a sample recorder, a sample platform and files that no other test touches, until the test ends. For
 * tests that open a recorder's video, cut its link, or change what others read.
 */
export async function startProduct(settings: Record<string, string> = {}) {
  const host = await ownLoopbackAddress();
  const recorder = await startSampleRecorder({ host });
  onTestFinished(() => recorder.stop());
  const { url, files, stop } = await runProduct({ RECORDER: `${host}:${recorder.port}`, ...settings });
  onTestFinished(stop);
  return { url, files, recorder };
}

/** Another vehicle's recorder. In its own Wi-Fi it has the same address, so `goTo` takes the phone there. */
export function anotherVehicle({ host, port, vehicle }: SampleRecorder): SampleRecorder {
  const recorder = new SampleRecorder(host, port);
  recorder.vehicle.change(
    "$SYSTEMINFO",
    String(vehicle.query("$SYSTEMINFO")).replace(/SN\*\w+/, "SN*CM02405090054321"),
  );
  recorder.vehicle.change("$BUS", registration("013930454321", "173 LND 05"));
  onTestFinished(() => recorder.stop());
  return recorder;
}

export async function goTo(next: SampleRecorder, from: SampleRecorder) {
  await from.stop();
  next.received.length = 0;
  await next.start();
}

/** A page as `newPage` makes it, until the test ends. Without an address it shows the shared product. */
export async function openPage(
  url = inject("url"),
  options: BrowserContextOptions = {},
  isGuarded = false,
): Promise<Page> {
  // A browser of its own: pages of one browser draw through one process, and a video would hold up all the others.
  const browser = await chromium.launch(launchOptions);
  onTestFinished(() => browser.close());
  const page = await newPage(browser, options, isGuarded);
  page.setDefaultTimeout(PATIENCE);
  await page.goto(url);
  return page;
}
