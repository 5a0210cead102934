/*
 * Drives the application in a real browser and taps places twice, to see that the second tap does
 * nothing where the first has changed what lies there, and still counts where it is meant. Each
 * test first has clicks counted in every frame, then taps through `tapTwice`, which sets the time
 * of the shared last tap by hand. So the result hangs on the place and the control, not on the
 * speed of the machine.
 */
import type { Locator, Page } from "playwright-core";
import { expect, inject, test } from "vitest";
import {
  leaveEntry,
  logInToPlatform,
  logInToRecorder,
  openControl,
  openEntry,
  openPage,
  pressBack,
  startProduct,
} from "../../test/browser.ts";
import { openPageWithPlatform } from "../../test/ownPlatform.ts";

/** Before all else in each frame, so clicks count too that go no further. */
function countClicks() {
  // Frames add to one count in the outermost window, as a tap there may land in any of them.
  addEventListener("click", () => Reflect.set(top ?? window, "clicks", Reflect.get(top ?? window, "clicks") + 1), true);
  // Only the outermost window starts the count; a frame that loads later would otherwise set it
  // back to zero.
  if (top === window) Reflect.set(window, "clicks", 0);
}

/**
 * Changes the time alone and keeps the place and the control. Before any tap there is nothing to
 * change.
 */
const setLastTap = (page: Page, time: number) =>
  page.evaluate((time) => window.lastTap && Object.assign(window.lastTap, { time }), time);

/** Taps a place again once `change` is through: at once, however long a busy machine takes, or later. */
async function tapTwice(
  control: Locator,
  change: () => Promise<unknown>,
  { later = false, aside = 0, mouse = false, left = 0.5, top = 0.5 },
) {
  const page = control.page();
  await control.click({ trial: true }); // it stands still
  const { x, y, width, height } = (await control.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  async function tap(aside: number) {
    const clicks = () => page.evaluate<number>("clicks");
    const before = await clicks();
    // `left` and `top` are shares of the control's box, `aside` is in px: a box at x 20, 200 wide,
    // is tapped at 120, or at 80 with -40 aside.
    const place = [x + width * left + aside, y + height * top] as const;
    await (mouse ? page.mouse.click(...place) : page.touchscreen.tap(...place));
    // Goes on only when the page has taken the click; otherwise the time set next could be
    // overwritten by this very tap.
    await expect.poll(clicks).toBe(before + 1);
  }
  await setLastTap(page, 0); // whatever brought the control
  await tap(0);
  await change();
  // With the largest number the time since the last tap is negative, so it is always soon enough
  // for a slip; with 0 it is far too long ago.
  await setLastTap(page, later ? 0 : Number.MAX_VALUE);
  await tap(aside);
  // The test's next step must not pass for a slip.
  await setLastTap(page, 0);
}

test.each(["finger", "mouse"])("the second tap of a %s presses nothing that the first one brought", async (kind) => {
  const mouse = kind === "mouse";
  const page = await openPage(undefined, { hasTouch: !mouse }, true);
  await page.addInitScript(countClicks);
  // An init script runs only in documents loaded after it was added.
  await page.reload();
  await logInToRecorder(page);
  await page.locator(".van-tabbar-item").nth(1).click();
  const tool = page.frameLocator("iframe");
  const picker = tool.locator(".van-picker");
  const entry = page.getByText("Date and time", { exact: true });
  const opensPicker = async (options: { later?: boolean; aside?: number }) => {
    await tapTwice(entry, () => tool.getByText("Select time zone").waitFor(), { mouse, ...options });
    const isOpen = (await picker.count()) > 0;
    if (isOpen) await pressBack(page);
    await leaveEntry(page);
    return isOpen;
  };
  // The row for the time zone comes where the entry was.
  expect(await opensPicker({})).toBe(false);
  // 40 px lie beyond the 30 of `NEAR`, so this tap is meant and opens the picker.
  expect(await opensPicker({ aside: -40 })).toBe(true);
  expect(await opensPicker({ later: true })).toBe(true);

  await entry.click();
  await tapTwice(tool.getByText("Date format"), () => picker.waitFor(), { mouse });
  // Nothing is on its way out, so the second tap hasn't begun to close the picker.
  expect(await tool.locator("[class*=-leave-active]").count()).toBe(0);
  // A wheel turns on with each tap, once it stands still.
  const selected = tool.locator(".van-picker-column__item--selected");
  // The second tap must meet a wheel at rest, with the next row where the tapped one was.
  const hasTurned = async () => {
    await selected.getByText("MM-DD-YYYY").waitFor();
    await expect.poll(() => selected.evaluate(() => document.getAnimations().length)).toBe(0);
  };
  await tapTwice(tool.getByText("MM-DD-YYYY"), hasTurned, { mouse });
  await selected.getByText("DD-MM-YYYY").waitFor();
  await pressBack(page);
  await leaveEntry(page);

  // What folds up doesn't unfold again.
  await page.getByText("Startup preview", { exact: true }).click();
  const list = tool.locator(".van-collapse-item__title");
  const folded = tool.locator(".van-collapse-item__title[aria-expanded=false]");
  // A title has `aria-expanded`, so its second tap is dropped although the same control is still
  // there.
  await tapTwice(list, () => folded.waitFor(), { mouse });
  expect(await folded.count()).toBe(1);
  await leaveEntry(page);

  // What is unticked stays so.
  await page.getByText("Mobile data", { exact: true }).click();
  const box = tool.getByRole("checkbox");
  await tapTwice(box, () => expect.poll(() => box.isChecked()).toBe(false), { mouse });
  expect(await box.isChecked()).toBe(false);
});

test("nor does it press a button that the first one brought over a recording", async () => {
  const page = await openPage((await startProduct()).url, { hasTouch: true }, true);
  await page.addInitScript(countClicks);
  await page.reload();
  await logInToRecorder(page);
  const tool = await openEntry(page, "Playback", "home");
  await tool.click("[id$=btn-search]");
  await setLastTap(page, 0); // the list moves up to where that was
  await tool.locator("[id*=videoItem]").first().click();
  const pause = tool.locator("[id$=PlayTools-btn-pause]");
  await tool.getByText("G711A").waitFor(); // it plays
  // The lower left of the picture, where the pause button comes up.
  await tapTwice(tool.locator("#canvasVideo"), () => pause.waitFor(), { left: 0.06, top: 0.89 });
  expect(await pause.isVisible()).toBe(true);
});

test("nor does it file a new vehicle again, which would be refused", async () => {
  const { page, platform } = await openPageWithPlatform({ hasTouch: true }, true);
  let filed = 0;
  platform.onRequest = (name) => {
    if (name === "DeviceCurd") filed++;
  };
  await page.addInitScript(countClicks);
  await page.goto(inject("url"));
  await logInToPlatform(page);
  await page.locator(".van-tabbar-item").last().click();
  const online = await openControl(page.getByText("Add a vehicle"));
  const control = (id: string) => online.locator(`[id$="-btn-${id}"]`);
  const toast = online.locator(".van-toast");
  await toast.waitFor({ state: "hidden" });
  // These taps follow each other quickly and each is meant, so the last one is made old before the
  // next.
  for (const id of ["selectOrgan", "fleetItem-0", "select-1"]) {
    await setLastTap(page, 0);
    await control(id).click();
  }
  await control("inputDeviceId").fill("013900000001");
  await control("inputDeviceName").fill("777 NEW 02");
  await control("inputChannel").fill("4");
  await tapTwice(control("confirm"), () => toast.getByText("Vehicle added").waitFor(), {});
  // `tapTwice` has left the last tap old, so this click goes through and the platform refuses the
  // vehicle.
  await control("confirm").click();
  await toast.getByText("added already").waitFor();
  // One request from the double tap and one from the click after it; three would mean that the
  // slip was filed too.
  expect(filed).toBe(2);
});
