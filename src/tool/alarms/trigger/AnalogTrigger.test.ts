// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import AnalogTrigger from "./AnalogTrigger.vue";

/**
 * The function list decides which mode the page offers, so each test states it when opening the
 * page.
 */
const open = (funcList: string, commands = {}) =>
  openDevicePage(AnalogTrigger, { start: { funcList }, commands, firstWait: 1200 });

// Function 320 wins over 127 when both are there, and ids are compared whole: 1270 doesn't count
// as 127. Switching a mode on also brings its own speed, 80 for demo and 50 for test, in place of
// the 0 that was read.
test.each([
  ["127", "Demo mode", ["$ALGWORKMODE", "$ALGWORKMODE,1", "$GPSSIMUSPEED,80"]],
  ["127,320", "Test mode", ["$AITESTMODE", "$AITESTMODE,1", "$GPSSIMUSPEED,50"]],
  ["1270", "", ["$GPSSIMUSPEED,0"]],
])("with the functions %s the mode is '%s'", async (functions, mode, commands) => {
  const page = await open(functions);
  if (mode) await page.pick(mode, "open");
  await page.tap("Save");
  expect(page.sent).toEqual(["$GPSSIMUSPEED", ...commands]);
});

test.each(["picker", "recorder"])("a speed out of range is refused until the %s gives another", async (source) => {
  const page = await open("127");
  await page.type("simulation speed", "120.5");
  await page.tap("Save");
  // These two are the queries for speed and mode; the refused Save added nothing.
  expect(page.sent).toHaveLength(2);
  if (source === "picker") await page.pick("Demo mode", "open");
  else {
    page.vehicle.change("$GPSSIMUSPEED", "$GPSSIMUSPEED,80;");
    await page.pass(1000);
    await page.tap("Query");
  }
  await page.pass(1000);
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$GPSSIMUSPEED,80");
});

// The first look comes at 2900 ms, just before the replies are due at 3000, and the second after
// them. Firing an alarm needs no value from the recorder, so its buttons must not be inert
// meanwhile.
test("on a slow line no speed and no mode are shown before they were read, but alarms can be fired", async () => {
  const page = await openDevicePage(AnalogTrigger, { start: { funcList: "127" }, delay: 3000, firstWait: 2900 });
  const shown = () => [
    page.row("simulation speed").querySelector("input")?.value,
    page.row("Demo mode").querySelector(".value")?.textContent,
  ];
  expect(shown()).toEqual(["", ""]);
  expect(document.querySelector("#analog-radio1")?.closest("[inert]")).toBeNull();
  await page.pass(1000);
  expect(shown()).toEqual(["0", "close"]);
});

// Only an input event is raised, with no change or blur after it, so the check can't wait for the
// field to be left.
test("a speed out of range is refused also where its field keeps the focus", async () => {
  const page = await open("");
  const input = page.row("simulation speed").querySelector("input") as HTMLInputElement;
  input.focus();
  input.value = "800";
  input.dispatchEvent(new Event("input"));
  await page.tap("Save");
  expect(page.sent).toEqual(["$GPSSIMUSPEED"]);
});

// The unanswered mode query keeps Save from sending anything. The second tap hits the same radio
// again and must still send its command; 254 is the code 0xfe, second in the DSM1 list as Eyes
// Closed is in its names.
test("a mode that wasn't read isn't saved, but every tap fires its alarm", async () => {
  const page = await open("127", { $ALGWORKMODE: silent });
  await page.tap("Save");
  const radio = document.querySelector<HTMLElement>("[id$=algorithm-1] #analog-radio1");
  expect(radio?.textContent).toBe("Eyes Closed");
  radio?.click();
  radio?.click();
  expect(page.sent.slice(2)).toEqual(["$AIMANUAL,DSM,0,254", "$AIMANUAL,DSM,0,254"]);
});
