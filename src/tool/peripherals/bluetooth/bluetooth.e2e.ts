/*
 * Links a sensor in a browser, from the log-in to the new reading on the list. The steps build on
 * each other, and the waits keep them in order.
 */
import { test } from "vitest";
import { logInToRecorder, openEntry, openPage, startProduct } from "../../../../test/browser.ts";

test("a sensor that the scan finds is linked, and its readings are on its card on return", async () => {
  // Only the product's own sample recorder brings devices with it.
  const page = await openPage((await startProduct({ RECORDER: "" })).url);
  await logInToRecorder(page);
  const tool = await openEntry(page, "Bluetooth");
  // The info records are queried last, so a visible reading shows that the list has its data.
  await tool.getByText("312.5 L").waitFor();
  const card = tool.locator("[id$=btn-detail_2]");
  await card.click();

  await tool.click("#bleInfo-checkbox1");
  await tool.getByRole("button", { name: "Search" }).click();
  await tool.getByRole("button", { name: "D4:36:39:6A:1B:C4" }).click();
  await tool.getByText("Bluetooth Type").click();
  await tool.getByRole("button", { name: "Auxiliary Fuel Tank" }).click();
  await tool.getByRole("button", { name: "Confirm" }).click();
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();

  await tool.click("#tab-return .van-nav-bar__left");
  // A locator searches anew at each use, so it also finds the card after the return.
  await card.getByText("96.0 L").waitFor();
});
