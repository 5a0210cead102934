import { test } from "vitest";
import { bothWays, openEntry, openPage, startProduct } from "../../../test/browser.ts";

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
