// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import Tyrepressure from "./Tyrepressure.vue";
import TyrepressureDerails from "./TyrepressureDerails.vue";

const path = "/TyrepressureDerails?index=3";
const poll = "$TPMSSENSORPAIRSTATEV31";

test("the list opens a sensor by its number", async () => {
  const page = await openDevicePage(Tyrepressure, { commands: { $TPMSTABLE: "$TPMSTABLE,2*Front*810*30,7*Spare;" } });
  expect(page.text()).toMatch(/Sensor serial number 2.*Front.*810 Kpa.*30/s);
  document.getElementById("src-views-phaseTwo-Tyrepressure-btn-item-1")?.click();
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/TyrepressureDerails?index=7");
});

test("Save writes the whole table, also after a foreign reply; firmware 31.02 can't pair", async () => {
  const commands = {
    $TPMSPARAMV3: "$TPMSPARAMV3,2,3*2*Rear*700*950*-20*85*0*1*262*x,4*7*Spare;",
    $WEB3VERSION: "$WEB3VERSION,TVK3.1.2;",
  };
  const page = await openDevicePage(TyrepressureDerails, { path, commands });
  expect(page.text()).not.toContain("Sensor ID");
  callJSResult("$IOSTATE,0;");
  await page.type("Minimum tire temperature", "-35");
  document.getElementById("tyre_checkbox4_0")?.click();
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$TPMSPARAMV3,3*1*Rear*700*950*-35*85*0*1*263*x,4*7*Spare");
});

test("a short record goes back as short as it came, with what the user has set", async () => {
  const commands = { $TPMSPARAMV3: "$TPMSPARAMV3,2,3*1*Rear*700;" };
  const page = await openDevicePage(TyrepressureDerails, { path, commands });
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$TPMSPARAMV3,3*1*Rear*700");
  await page.pass(1000);
  await page.type("Maximum tire pressure", "900");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$TPMSPARAMV3,3*1*Rear*700*900");
});

test("pairing polls until it ends, one at a time, and not beyond the page", async () => {
  const page = await openDevicePage(TyrepressureDerails, { path });
  page.sent.length = 0;
  await page.tap("Search");
  await page.pass(1000);
  await page.tap("Search");
  await page.pass(3500);
  expect(page.text()).toContain("Pairing success");
  await page.pass(5000);
  expect(page.sent.splice(0)).toEqual(["$SEARCHTPMSSENSORV31,3", poll, "$SEARCHTPMSSENSORV31,3", poll, poll, poll]);

  await page.tap("Search");
  await page.pass(500);
  page.close();
  await page.pass(5000);
  expect(page.sent).toEqual(["$SEARCHTPMSSENSORV31,3", poll]);
});

test("a pairing that nobody answers says so", async () => {
  const page = await openDevicePage(TyrepressureDerails, { path, commands: { [poll]: silent } });
  await page.tap("Search");
  await page.pass(12_000);
  expect(page.text()).toContain("Query failed");
});
