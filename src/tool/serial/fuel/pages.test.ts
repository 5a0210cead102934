// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import OilBefore3011 from "./OilBefore3011.vue";
import OilParam from "./OilParam.vue";
import ToilLevel from "./ToilLevel.vue";

/**
 * No field holds a "~", so isSingleRecord takes this reply for the one record of old firmware:
 * nine plain fields, then a single pair.
 */
const single = { $OILPARAMV3: "$OILPARAMV3,0,5,15,1,400,4095,0,62,250,12.34*40.25;" };

test("new firmware gets the list of tanks", async () => {
  const page = await openDevicePage(ToilLevel, { start: { version: "3.0.11" } });
  expect(page.sent).toEqual(["$OILPARAMV3"]);
  const card = document.getElementById("src-components-Oil-Oil3011-btn-oil-item-1");
  expect(card?.textContent).toMatch(/Oil Sensor 2.*TUB.*31 %.*200 L.*124 L/s);
  card?.click();
  // The card at position 1 opens index 2, since the address carries the tank's number, counted
  // from 1. The route changes only after the click returns, so the test polls for it.
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/OilBefore3011?index=2");
});

// The form of the reply decides, not the version: even 3.1.0 gets the old editor when the record
// comes without "~".
test.each(["3.0.9", "3.1", "3.1.0"])("one record gets the old editor, with version %s", async (version) => {
  const page = await openDevicePage(ToilLevel, { start: { version }, commands: single });
  expect(page.text()).not.toContain("Fuel tank");
  await page.tap("Save");
  // The reserved 0 goes out as an empty field, the readings 62 and 250 are left out, and the pair
  // 12.34*40.25 is cut to one decimal each. The last comma comes from the empty ending that
  // tankSetting adds.
  expect(page.sent.at(-1)).toBe("$OILPARAMV3,0,5,15,1,400,4095,,12.3*40.2,");
  // No list stands behind it, so Return closes the tool.
  document.querySelector<HTMLElement>(".van-nav-bar__left")?.click();
  await page.pass(0);
  expect(page.posted.at(-1)?.code).toBe(10000);
});

test("a tank is refused for a taken port and too many litres, and then saved", async () => {
  const page = await openDevicePage(OilBefore3011, { path: "/OilBefore3011?index=2" });
  // splice(0) returns the log and empties it, so the checks for a refused Save see only what that
  // Save sends.
  expect(page.sent.splice(0)).toEqual(["$OILPARAMV3", "$OILLISTPARAM", "$UARTSET"]);
  async function refused(message: string) {
    await page.tap("Save");
    expect([page.sent, page.text().includes(message)]).toEqual([[], true]);
    await page.pass(1000);
  }
  await page.pick("Serial number", "2");
  await refused("Serial number duplicated");
  await page.pick("Serial number", "4");
  await page.tap("Add");
  await refused("cannot exceed total fuel amount");
  // The setting below holds a plain 300, so the star is gone before the tank is written. With it,
  // write would return null and nothing would be sent.
  await page.type("Total oil volume", "300*");

  // levelUnit gives "cm" to type "0" alone, so the unit has to follow the change from TUB to
  // ITALON.
  expect(page.row("Calibrated oil level").textContent).toContain("cm");
  await page.pick("Type", "ITALON");
  expect(page.row("Calibrated oil level").textContent).toContain("%");
  await page.tap("Delete");
  expect(page.text()).toContain("Please select calibration item(s)");
  document.getElementById("src-components-Oil-OilBefore3011-btn-calibrationSelect")?.click();
  await page.pass(0);
  await page.tap("Delete");
  await page.tap("Save");
  expect(page.sent).toEqual(["$OILPARAMV3,3,2,10,2,300,1023,,0,4,0,50*100,1*1,"]);
  // The setting has no place for the readings, yet 31 and 124 are still in the stored record, and
  // the empty reserved field is a 0 again.
  expect(page.vehicle.query("$OILPARAMV3")).toContain(",3~2~10~2~300~1023~0~31~124~0~4~0~50*100~1*1;");
});

test("the parameter page shows any reply and writes nothing", async () => {
  const page = await openDevicePage(OilParam, { start: { param: "OilParam@$OIL" }, commands: { $OIL: "$OIL,7,8,0;" } });
  expect(page.row("Type").textContent).toContain("TUB");
  callJSResult("$OTHER,61,244,3;");
  await page.pass(0);
  expect(page.row("Type").textContent).toContain("PLUG");
  await page.tap("Save");
  await page.pass(1000);
  await page.tap("Query");
  // After opening, Save and Query the log holds the bare query once and no setting.
  expect(page.sent).toEqual(["$OIL"]);
});
