/*
 * Checks in a real browser what a list of alarms shows after the return from one of its alarms:
 * the value just saved, and the place where the user left it.
 */
import { expect, test } from "vitest";
import { bothWays, logInToRecorder, openControl, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test.each(bothWays)("a changed alarm stands on its card on the way back, %s", async (_, logIn) => {
  const page = await openPage((await startProduct()).url);
  await logIn(page);
  const tool = await openEntry(page, "G-Sensor");
  await tool.click("#simpleAlarm-list-3");
  await tool.fill("#GSensorItem-alarmInterval-2", "77");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();

  await tool.click("#tab-return .van-nav-bar__left");
  await tool.locator("#simpleAlarm-list-3").getByText("77 s").waitFor();
});

test.each([
  ["DSM, a list that scrolls inside its page", "311_2"],
  ["G-sensor, a page that scrolls as a whole", "311_9"],
])("who returns from the last alarm stands at it: %s", async (_, card) => {
  const page = await openPage();
  await logInToRecorder(page);
  await page.getByText("Operations").click();
  const tool = await openControl(page.locator(`#src-views-operations-card-${card}`));
  const last = tool.locator("[id^=simpleAlarm-list-]").last();
  // Only the top edge is compared with the window's height, so an alarm that is partly visible
  // counts as in sight.
  const isInSight = () => last.evaluate((alarm) => alarm.getBoundingClientRect().top < innerHeight);
  await last.waitFor();
  // The last alarm has to start below the window, or being in sight at the end would prove nothing
  // about the scroll position.
  expect(await isInSight()).toBe(false);
  await last.click();
  await tool.locator("main input").first().waitFor();
  await tool.click("#tab-return .van-nav-bar__left");
  await last.waitFor();
  await expect.poll(isInSight).toBe(true);
});
