// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import { initialControl } from "./control.ts";
import GSensorItem from "./GSensorItem.vue";
import GSensorSettings from "./GSensorSettings.vue";
import { setAlarmData } from "./record.ts";
import SimpleAlarm from "./SimpleAlarm.vue";
import SimpleItem from "./SimpleItem.vue";

const element = (id: string) => document.getElementById(id);
const noSupport = "The device is not AI enabled";
/**
 * Type 9 and alarm 22 come first; the fourth value is the buzzer, here off, and the fifth the
 * sensitivity, here 2.
 */
const collision = "9*22*1*0*2*10*1*5*5*3*3*0*1*0*5";
/**
 * Stands in for what the list hands to an editor. The type is the first character alone, so this
 * suits one-digit types.
 */
const handed = (field: string, index: number) => ({
  item: setAlarmData(`,${field}`)?.[0],
  selectType: field[0],
  form: initialControl(),
  index,
  disabledIndex: "2",
});

test("the list shows a function's alarms, saves its switches and hands a record over", async () => {
  const page = await openDevicePage(SimpleAlarm, { start: { param: "simpleAlarm@1" } });
  expect(element("simpleAlarm-list-1")?.textContent).toMatch(/Eyes closed.*20 km\/h.*High/);
  expect(element("simpleAlarm-list-1")?.querySelector(".bad")?.textContent).toBe("Enable");
  page.row("Tracking ID").click();
  await page.tap("Save");
  // Both queries go out on opening; saving adds the type and the three switches.
  expect(page.sent).toEqual(["$SIMPLIFYAICTRLPARAMGET,1", "$SIMPLIFYAIALARMGET,1", "$SIMPLIFYAICTRLPARAMSET,1,1,1,1"]);

  element("simpleAlarm-list-1")?.click();
  // The query holds JSON, so the string "2" keeps its quotes while the number 1 has none.
  await expect.poll(() => router.currentRoute.value.query).toMatchObject({ index: "1", disabledIndex: '"2"' });
});

test("switches that weren't read aren't saved", async () => {
  // Six fields, one fewer than readControl needs, so there are no switches to save and only the
  // two queries are sent.
  const commands = { $SIMPLIFYAICTRLPARAMGET: "$SIMPLIFYAICTRLPARAMGET,0,1,1,1,4,4;" };
  const page = await openDevicePage(SimpleAlarm, { start: { param: "simpleAlarm@0" }, commands });
  await page.tap("Save");
  expect(page.sent).toEqual(["$SIMPLIFYAICTRLPARAMGET,0", "$SIMPLIFYAIALARMGET,0"]);
  expect(page.text()).toMatch(/Setup failed/);
});

test("the editor saves what was changed, and Query takes the record at its position", async () => {
  const page = await openDevicePage(SimpleItem, { handed: handed("0*8*1*30*3*10*1*5*5*3*2*0*1*0*10", 1) });
  expect(page.row("Alarm Type").textContent).toContain("Pedestrian crossing");
  await page.type("Trigger speed (km/h)", "45");
  await page.pick("Sensitivity", "Highest");
  // The camera mask starts as 2, which is bit 1. The click on bit 1 leaves it set, and bit 2 adds
  // 4, giving the 6 in the saved record.
  for (const bit of [1, 2]) element(`src-views-AI-simpleItem-checkbox-fileChn-${bit}`)?.click();
  await page.tap("Save");
  expect(page.sent).toEqual(["$SIMPLIFYAIALARMSET,0*8*1*45*5*10*1*5*5*3*6*0*1*0*10"]);

  // A record that arrives unasked must not overwrite the edits; only Query replaces them.
  callJSResult("$SIMPLIFYAIALARMGET,0*1*1;");
  await page.pass(1000);
  expect(page.row("Sensitivity").textContent).toContain("Highest");
  await page.tap("Query");
  await page.pass(1000);
  expect(page.row("Alarm Type").textContent).toContain("Lane departure");
});

test("the G-sensor's editor counts valid records only, and has a buzzer and three levels", async () => {
  const page = await openDevicePage(GSensorItem, { handed: handed("9*1*0", 0) });
  // The empty field before the record isn't counted, so the collision is at position 0, the one
  // this editor was opened for.
  callJSResult(`$SIMPLIFYAIALARMGET,,${collision};`);
  await page.pass(0);
  page.row("Buzzer").click();
  page.row("Sensitivity").click();
  await page.pass(500);
  // Level 2 of the G-sensor's three is Medium, and High is saved as 3.
  expect(document.querySelector(".van-picker-column__item--selected")?.textContent).toBe("Medium");
  await page.pick("Sensitivity", "High");
  await page.tap("Save");
  expect(page.sent).toEqual(["$SIMPLIFYAIALARMSET,9*22*1*1*3*10*1*5*5*3*3*0*1*0*5"]);
});

// A short control reply ends after one query, and a reply without records after two, both told at
// once. With no reply the page sends three commands and tells it only after the wait of 9200 ms.
test.each([
  ["a short control reply", { $SIMPLIFYAICTRLPARAMGET: "$SIMPLIFYAICTRLPARAMGET,9,1,0,0,8,5;" }, 1, 0],
  ["no valid record", { $SIMPLIFYAIALARMGET: "$SIMPLIFYAIALARMGET,;" }, 2, 0],
  ["no reply", { $SIMPLIFYAIALARMGET: silent }, 3, 9200],
])("the G-sensor's list tells of %s, and still takes late records", async (_, commands, queries, wait) => {
  const page = await openDevicePage(GSensorSettings, { start: { param: "GSensorSettings@9" }, commands });
  expect(page.text().includes(noSupport)).toBe(wait === 0);
  await page.pass(wait);
  expect(page.text()).toContain(noSupport);
  expect(page.sent).toHaveLength(queries);

  // A record that comes after the message must still fill the list.
  callJSResult(`$SIMPLIFYAIALARMGET,${collision};`);
  await page.pass(0);
  expect(element("simpleAlarm-list-0")?.textContent).toMatch(/Collision.*Buzzer: +Disable.*Medium/);
});
