/*
 * Drives a phone between two sample recorders with one address and checks that a command begun at
 * one is not delivered to the other. On each page something is begun, the phone changes vehicles,
 * and the page's button is pressed before the new recorder is known. The shell must then show its
 * notice, drop the page and send none of the page's commands. The pages share one browser session,
 * so each round starts where the last one ended.
 */
import type { Frame } from "playwright-core";
import { expect, test } from "vitest";
import { anotherVehicle, goTo, logInToRecorder, openEntry, openPage, startProduct } from "../../../test/browser.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import type { SampleRecorder } from "../../sample/recorder/recorder.ts";

/** What is begun at one vehicle, and the button that ends it when the phone has come to the next one. */
const pages: [
  entry: string,
  tab: "home" | "operations",
  begin: (tool: Frame, recorder: SampleRecorder) => Promise<unknown>,
  button: string,
][] = [
  ["Vehicle", "operations", (tool) => tool.fill("[id$=input-deviceNo]", "999"), "#confrimBtn"],
  ["Import and export", "home", (tool) => tool.click("[id$=btn-recovery]"), ".van-dialog__confirm"],
  ["Playback", "home", (tool) => tool.click("[id$=btn-search]"), "[id*=btn-videoItem] button"],
  [
    "BSD1",
    "operations",
    (_, { vehicle }) => expect.poll(() => vehicle.query("$BSDCALIBMODE")).toBe("$BSDCALIBMODE,2,3;"),
    "[id$=btn-return]",
  ],
];

/** All but what the shell asks whoever answers, and live pictures, which come back with the link. */
const meantForPages = ({ received }: SampleRecorder) =>
  received
    .filter(({ messageID }) => messageID !== MessageId.LiveStreamRequest)
    .map(({ text }) => text)
    .filter((text) => !/^\$(IOSTATE,0|WEB3VERSION|SYSTEMINFO|SUPPORTFUNCTION|IOSIGNALTYPEV3|UARTSET)$/.test(text));

test("what was meant for one vehicle's recorder never reaches the next one, which has the same address", async () => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url);
  await logInToRecorder(page);
  let [here, there] = [recorder, anotherVehicle(recorder)];
  // After the swap `here` is again the recorder in whose network the phone is, and a first
  // received message shows that the new link is in use.
  async function drive() {
    await goTo(there, here);
    [here, there] = [there, here];
    await expect.poll(() => here.received.length).toBeGreaterThan(0);
  }

  for (const [entry, tab, begin, button] of pages) {
    const tool = await openEntry(page, entry, tab);
    await begin(tool, here);
    await tool.locator(button).first().waitFor();
    // The next recorder is slowed before the drive, so that the click falls into the time in which
    // its serial number is still awaited.
    there.delay = 1000;
    await drive();
    // Unlike a click, a dispatched event doesn't wait until the button is visible and uncovered.
    await tool.locator(button).first().dispatchEvent("click");
    await page.getByText("This is another device").waitFor();
    await page.getByRole("button", { name: "OK" }).click();
    await page.locator("iframe").waitFor({ state: "detached" });
    here.delay = 0;
    await expect.poll(() => here.received.at(-1)?.text).toBe("$SYSTEMINFO");
    expect(meantForPages(here)).toEqual([]);
  }
  // The last round began $BSDCALIBMODE,2,3 at the vehicle that is now met again, so the end of
  // that calibration goes out here, and nothing else of the pages.
  await drive();
  await expect.poll(() => meantForPages(here)).toEqual(["$BSDCALIBMODE,0,3"]);
});
