// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import { callJSResult, callJSResult_Status } from "../host/answers.ts";
import CutOff from "./CutOff.vue";
import { controlRequest } from "./cutOff.ts";

const password = "900150983cd24fb0d6963f7d28e17f72";

test.each([
  ["fuel", "1", 1],
  ["fuel", "0", 2],
  ["power", "1", 3],
  ["power", "0", 4],
  ["fuel", "7", null],
] as const)("%s in state %s is command %s", (circuit, state, command) => {
  expect(controlRequest(circuit, state, "u", " abc ")).toEqual(command && { userName: "u", password, command });
});

const button = () => document.getElementById("src-views-phaseEleven-outage-btn-setOil") as HTMLElement;

async function cutFuel() {
  const page = await openDevicePage(CutOff, { commands: { $FUELANDELECTSTATUS: "$FUELANDELECTSTATUS,0,1;" } });
  await page.pick("Fuel Circuit", "Off");
  await page.tap("Save");
  for (const typed of ["  ", "abc", "abc"]) {
    await page.type("Password", typed);
    button().click();
    await page.pass(0);
  }
  expect(page.posted.slice(1)).toMatchObject([{ code: 10007, send: { eventId: 1, data: { password, command: 1 } } }]);
  return page;
}

test.each([
  ["Success", undefined, "Setup succeeded", 2],
  ["Fail", 1004, "Password error", 1],
  ["Fail", 1, "Setup failed", 1],
])("%s %s shows %s", async (result, code, toast, queries) => {
  const page = await cutFuel();
  callJSResult_Status(result, code);
  await page.pass(30_000);
  expect(page.text()).toContain(toast);
  expect(page.sent).toHaveLength(queries);
});

const switches = (page: Awaited<ReturnType<typeof cutFuel>>) =>
  page.posted.flatMap((message) => (message.code === 10007 ? message.send.data.command : []));
const fuel = (page: Awaited<ReturnType<typeof cutFuel>>) =>
  page.row("Fuel Circuit").querySelector(".value")?.textContent;

test("without a result it has failed after 15 s, and the next try cuts the fuel too", async () => {
  const page = await cutFuel();
  await page.pass(14_900);
  expect(button().className).toContain("loading");
  await page.pass(200);
  expect(page.text()).toContain("Setup failed");
  expect([button().className.includes("loading"), fuel(page)]).toEqual([false, "Off"]);
  await page.tap("Save");
  await page.type("Password", "abc");
  button().click();
  expect(switches(page)).toEqual([1, 1]);
});

test("a state from before the switch, which comes after its result, doesn't show the old one", async () => {
  const commands = { $FUELANDELECTSTATUS: silent };
  const page = await openDevicePage(CutOff, { commands });
  await page.pick("Fuel Circuit", "Off");
  await page.tap("Save");
  await page.type("Password", "abc");
  button().click();
  callJSResult_Status("Success");
  await page.pass(3000);
  for (const [state, shown] of [
    ["0,0", "Off"],
    ["1,0", "Off"],
    ["0,0", "Off"], // the second answer to the question that was repeated
    ["0,0", "On"],
  ]) {
    callJSResult(`$FUELANDELECTSTATUS,${state};`);
    await page.pass(0);
    expect(fuel(page)).toBe(shown);
  }
});

test("an open wheel stays as it was turned when the state comes", async () => {
  const commands = { $FUELANDELECTSTATUS: "$FUELANDELECTSTATUS,0,0;" };
  const page = await openDevicePage(CutOff, { commands, delay: 200, firstWait: 0 });
  await page.pick("Fuel Circuit", "Off"); // the answer comes before its Confirm
  expect(fuel(page)).toBe("Off");
});

test("a late state turns no choice round, and Query reads both anew", async () => {
  const commands = { $FUELANDELECTSTATUS: "$FUELANDELECTSTATUS,0,1;" };
  const page = await openDevicePage(CutOff, { commands, delay: 4000, firstWait: 0 });
  expect(fuel(page)).toBe("");
  await page.pass(600);
  await page.tap("Query");
  await page.pick("Fuel Circuit", "Off");
  await page.tap("Save");
  await page.type("Password", "abc");
  await page.pass(5000);
  expect(page.row("Power Circuit").textContent).toContain("Off");
  button().click();
  expect([switches(page), fuel(page)]).toEqual([[1], "Off"]);
  callJSResult_Status("Success");
  await page.pass(10_000);
  expect(fuel(page)).toBe("On"); // what the vehicle says after the switch
  await page.pick("Fuel Circuit", "Off");
  await page.tap("Query");
  await page.pass(5000);
  expect(fuel(page)).toBe("On");
});
