// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import { callJSResult } from "../host/answers.ts";
import MX740TemperatureSensingState from "./MX740TemperatureSensingState.vue";
import { readSensor, sensorSetting, unitSensors } from "./sensors.ts";
import TemperatureSensingState from "./TemperatureSensingState.vue";
import TemperatureSensingStateDetails from "./TemperatureSensingStateDetails.vue";

test.each([
  ["1,A1,Cab,1,85.25,0,-20.0,0,4*5,60", "1,A1,Cab,1,85.2,0,-20.0,0,5,60"],
  ["2,A1,Cab,,85,x,-20.75,1,4*17,60,more", "1,A1,Cab,0,85,0,-20.7,1,1,60,more"],
  ["1,A1,Cab,1,8,0,2,0,0*3,60", "1,A1,Cab,1,8,0,2,0,0,60"],
  ["1,A1,C^^b,1,8,0,2,0,4*5,60", null],
  ["1,A1,Cab^,1,8,0,2,0,4*5,60", null],
  ["1,A1,Cab,1,8,0,2,0,4,60", null],
  ["1,A1,Cab", null],
])("the sensor %s is saved as %s", (reply, saved) => {
  const sensor = readSensor(reply.split(","));
  expect(sensor && sensorSetting(unitSensors, "3", sensor)).toEqual(saved && [`$MX740TEMPERASET,3,${saved}`]);
});

test.each([
  [TemperatureSensingState, "$ONEWIRETABLE", "1~a~Cab~23.5~2", /warmth 1.*Normal.*Cab.*23\.5/s],
  [TemperatureSensingState, "$ONEWIRETABLE", "1~a~Cab~23.5~2,", /warmth 1.*23\.5(?!.*warmth)/s],
  [TemperatureSensingState, "$ONEWIRETABLE", "5", /does not have a customized/],
  [TemperatureSensingState, "$ONEWIRETABLE", "", /does not have a customized/],
  [MX740TemperatureSensingState, "$MX740ONEWIRETABLE", "2^^b^^-1^^-1.0^^0", /warmth 2.*Disable.*--.*--/s],
])("table %#: one sensor is a table, one plain field is none", async (list, command, fields, shown) => {
  const page = await openDevicePage(list, { commands: { [command]: `${command},${fields};` } });
  expect(page.text()).toMatch(shown);
});

test("a found ID is saved, and the table then shows its temperature", async () => {
  const page = await openDevicePage(TemperatureSensingStateDetails, {
    path: "/TemperatureSensingStateDetails?number=3",
  });
  const isOpen = () => document.querySelector<HTMLElement>(".van-action-sheet")?.style.display !== "none";
  await page.tap("Search");
  await page.pass(1000);
  await page.tap("28FF9D3E52180377");
  await page.tap("Save");
  await page.pass(1000);
  expect(page.vehicle.query("$ONEWIRETABLE")).toContain(",3~28FF9D3E52180377~Rear door~21.0~2,");
  for (const opens of [true, false]) {
    callJSResult("$SEARCHTEMPSENSORLISTV31;");
    await page.pass(1000);
    expect(isOpen()).toBe(opens);
    expect(document.querySelector(".van-action-sheet")?.textContent).toContain("No data");
  }
});

test("a search without an answer can be repeated, also after a Query", async () => {
  const page = await openDevicePage(TemperatureSensingStateDetails, {
    path: "/TemperatureSensingStateDetails?number=3",
    commands: { $SEARCHTEMPSENSORLISTV31: silent },
  });
  await page.tap("Search");
  await page.tap("Query");
  await page.pass(3000);
  await page.tap("Search");
  await page.pass(200);
  expect(page.sent.filter((command) => command.startsWith("$SEARCH"))).toHaveLength(2);
});

test("what a search has found doesn't open over a form that Query is about to fill", async () => {
  const page = await openDevicePage(TemperatureSensingStateDetails, {
    path: "/TemperatureSensingStateDetails?number=3",
    delay: 3000,
    firstWait: 6000,
  });
  await page.tap("Search");
  await page.pass(2000);
  await page.tap("Query");
  await page.pass(1500);
  expect(document.querySelector("[inert]")).not.toBeNull();
  expect(document.querySelector(".van-action-sheet")).toBeNull();
});

test("a separator in the name is refused with its reason, and a limit takes a number only", async () => {
  const page = await openDevicePage(TemperatureSensingStateDetails, {
    path: "/TemperatureSensingStateDetails?number=1",
  });
  await page.type("Name", "a~b");
  await page.tap("Save");
  await page.pass(1000);
  expect(page.row("Name").textContent).toContain("Leave out");
  expect(page.sent).toEqual(["$ONEWIRETEMPERAGET,1", "$WEB3VERSION"]);
  await page.type("Name", "a");
  await page.type("Upper temperature limit", "-7,5o");
  await page.tap("Save");
  expect(page.sent.at(-1)).toContain(",-7.5,");
});
