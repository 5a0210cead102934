import { expect, test } from "vitest";
import { logInToRecorder, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test("exported parameters undo a later change, and a reset brings back the first ones", async () => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url);
  await logInToRecorder(page);

  async function changePlate(from: string, to: string) {
    const tool = await openEntry(page, "Vehicle");
    const plate = tool.locator("#src-views-CarInfo-input-deviceNo");
    await expect.poll(() => plate.inputValue()).toBe(from);
    await plate.fill(to);
    await tool.click("#confrimBtn");
    await tool.getByText("Setup succeeded").waitFor();
    await tool.click("#tab-return .van-nav-bar__left");
  }

  async function press(button: string, status: string) {
    const tool = await openEntry(page, "Import and export", "home");
    // This edition offers the reset alone, so the page is told that it runs in another.
    await tool.locator("#src-views-phaseSeven-wifiInAndOut-btn-recovery").waitFor();
    expect(await tool.getByText("Export Parameters").count()).toBe(0);
    await tool.locator("#app").evaluate((root) => {
      Reflect.get(root, "__vue_app__").config.globalProperties.$pinia.state.value.car.versionType = "0";
    });
    await tool.click(`#src-views-phaseSeven-wifiInAndOut-btn-${button}`);
    if (button === "recovery") await tool.getByRole("button", { name: "Confirm" }).click();
    await tool.getByText(status).waitFor();
    await tool.click("#tab-return .van-nav-bar__left");
  }

  await changePlate("482 KMA 02", "京A 001");
  await press("export", "The export was successful.");
  await changePlate("京A 001", "002");
  await press("import", "The import was successful.");
  await changePlate("京A 001", "003");
  await press("recovery", "The factory reset was successful.");
  expect(recorder.vehicle.query("$BUS")).toContain("482 KMA 02");
});
