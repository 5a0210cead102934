// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { goBackOnePage } from "../../kit/returnKey.ts";
import PowerSettings from "./PowerSettings.vue";
import ShutDown from "./ShutDown.vue";
import { readShutdown, shutdownSetting } from "./shutdown.ts";
import { readSupply, setPower } from "./supply.ts";

test.each([
  ["8.35", "8.4", false],
  ["7.96", "8.0", false],
  ["14.04", "14.0", false],
  ["14.05", "14.05", true],
  ["", "", true],
])("the threshold %j becomes %j", (typed, volts, isWrong) => {
  const threshold = { volts: typed, min: 8, max: 14, isWrong: !isWrong };
  setPower(threshold);
  expect(threshold).toMatchObject({ volts, isWrong });
});

test("a reply without four voltages is of no use", () => {
  expect(readSupply("2,10,11,x,22,24,1".split(","))).toBeUndefined();
});

test("a typed threshold is tested also where its field keeps the focus; one that was read is not", async () => {
  const page = await openDevicePage(PowerSettings, { commands: { $POWER: "$POWER,2,7.5,11,21,22.5,24.3,1;" } });
  expect(page.row("Current power supply type").textContent).toContain("24V");
  await page.pick("Power source", "12V");
  expect(page.text()).not.toContain("Current power supply type");
  const input = document.getElementById("src-views-plaseThree-PowerSettings-btn-24v-low-input") as HTMLInputElement;
  for (const typed of ["9", "18"]) {
    input.focus();
    input.value = typed;
    input.dispatchEvent(new Event("input"));
    await page.tap("Save");
    await page.pass(1000);
  }
  expect(page.sent).toEqual(["$POWER", "$POWER,0,7.5,11.0,18.0,22.5"]);
});

test.each([
  ["0,00:30,1,60,2,255,1*2*08:00*00:01", "0,00:30,0,60,1,255,1*1*08:00*00:01"],
  ["1,00:30,1,60,0,x,", "1,00:30,1,60,0,0,"],
  ["1,00:30", null],
])("the shutdown %s goes back as %s", (fields, written) => {
  expect(shutdownSetting(readShutdown(fields.split(",")))).toEqual(written && [`$SHUTDOWNV3,${written}`]);
});

test("the days and the box for all follow each other, and a slot lasts five minutes at least", async () => {
  const commands = { $SHUTDOWNV3: "$SHUTDOWNV3,1,00:30,0,60,1,133,1*1*08:00*01:03;" };
  const page = await openDevicePage(ShutDown, { commands });
  const box = (name: string) => document.getElementById(`src-views-plaseThree-ShutDown-btn-date-${name}`);
  for (const [name, isAll] of [
    ["all", "true"],
    ["6", "false"],
  ] as const) {
    box(name)?.click();
    await page.pass(0);
    expect(box("all")?.getAttribute("aria-checked")).toBe(isAll);
  }
  await page.pick("Power on duration", "00");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$SHUTDOWNV3,1,00:30,0,60,1,63,1*1*08:00*00:05");
});

test("Return asks for nothing where a threshold was only looked at, or a day ticked off and on again", async () => {
  const commands = { $POWER: "$POWER,2,7.5,11,21,22.5,24.3,1;", $SHUTDOWNV3: "$SHUTDOWNV3,1,00:30,0,60,1,7,;" };
  for (const component of [PowerSettings, ShutDown]) {
    const page = await openDevicePage(component, { commands });
    for (const input of document.querySelectorAll("input")) input.dispatchEvent(new Event("blur"));
    for (let taps = 0; taps < 2; taps++) {
      document.querySelector<HTMLElement>("[id$=date-0]")?.click();
      await page.pass(0);
    }
    goBackOnePage();
    await page.pass(0);
    expect(page.posted.some(({ code }) => code === 10000)).toBe(true);
    page.close();
  }
});
