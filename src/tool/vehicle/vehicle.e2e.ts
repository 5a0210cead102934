import { expect, test } from "vitest";
import { chooseVehicle, logInToPlatform, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test("a vehicle takes a free terminal number only, and under it its fuel is cut with the right password", async () => {
  const page = await openPage((await startProduct()).url);
  await logInToPlatform(page);
  await chooseVehicle(page);

  let tool = await openEntry(page, "Vehicle");
  for (const [number, toast] of [
    ["013930500000", "Setup failed"],
    ["013777000111", "Setup succeeded"],
  ] as const) {
    await tool.fill("#src-views-CarInfo-input-carNumber", number);
    await tool.click("#confrimBtn");
    await tool.getByRole("button", { name: "Confirm" }).click();
    await tool.getByText(toast).waitFor();
  }
  await tool.click("#tab-return .van-nav-bar__left");

  tool = await openEntry(page, "Immobiliser");
  const stem = "#src-views-phaseEleven-outage-btn";
  const choose = async (state: string) => {
    await tool.click(`${stem}-oilSelect`);
    await tool.getByRole("button", { name: state, exact: true }).click();
    await tool.getByRole("button", { name: "Confirm" }).click();
  };
  for (const [password, toast] of [
    ["wrong", "Password error"],
    ["manager-2024", "Setup succeeded"],
  ] as const) {
    await choose("Off");
    await tool.click("#confrimBtn");
    await tool.fill(`${stem}-password`, password);
    await tool.click(`${stem}-setOil`);
    await tool.getByText(toast).waitFor();
  }
  await tool.click("#tab-return .van-nav-bar__left");
  tool = await openEntry(page, "Immobiliser");
  await expect.poll(() => tool.textContent(`${stem}-oilSelect`)).toContain("Off");
});
