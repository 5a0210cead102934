import { test } from "vitest";
import { bothWays, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test.each(bothWays)("a port's new baud rate is on its card on return, %s", async (_, logIn) => {
  const page = await openPage((await startProduct()).url);
  await logIn(page);
  const tool = await openEntry(page, "Serial ports");
  await tool.getByText("S/N 1").click();
  await tool.click("#src-components-AlarmConfig-btn-item-1");
  await tool.getByRole("button", { name: "4800" }).click();
  await tool.getByRole("button", { name: "Confirm" }).click();
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();

  await tool.click("#tab-return .van-nav-bar__left");
  const card = tool.locator("#src-views-phaseTwo-ComSettings-btn-com-item-0");
  await card.getByText("4800").waitFor();
  await card.getByText("Loss of Signal").waitFor();
});
