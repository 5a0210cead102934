import { test } from "vitest";
import { bothWays, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test.each(bothWays)("a renamed input shows up under its new name when it switches, %s", async (_, logIn) => {
  const page = await openPage((await startProduct()).url);
  await logIn(page);
  const tool = await openEntry(page, "Inputs");
  await tool.click("#src-views-Alarm-btn-alarmItem-0");
  await tool.locator("#alarmInfo-chn-checkbox0").waitFor();
  await tool.fill("#src-views-AlarmInfo-field-eventName", "Hand brake");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();

  await tool.click("#tab-return .van-nav-bar__left");
  await tool.locator("#src-views-Alarm-component-alarmFixed").getByText("Hand brake").waitFor();
});
