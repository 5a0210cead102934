// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import type { Commands } from "../../../sample/recorder/vehicle.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import ComInfo from "./ComInfo.vue";
import ComSettings from "./ComSettings.vue";
import MX740ComInfo from "./MX740ComInfo.vue";
import MX740ComSettings from "./MX740ComSettings.vue";

const byId = (id: string) => document.getElementById(`src-views-${id}`);
const openPort = (index: string, commands: Commands = {}, version = "3.1.0") =>
  openDevicePage(ComInfo, { path: `/ComInfo?index=${index}`, start: { version }, commands });

test("the list names functions and states by position, keeps its cards on a garbled reply, and opens a port", async () => {
  // Three ports but only two states, whose numbers match no port at their place: the states must
  // be joined by position, so "5*2" belongs to port 1.
  const commands = {
    $UARTSET: "$UARTSET,1~3*0*3~9600~8~1~78,2~500~300~7~2~1,5~0~300~8~1~69;",
    $UARTSTATE: "$UARTSTATE,5*2,1*-1;",
  };
  const page = await openDevicePage(ComSettings, { commands });
  expect(page.sent).toEqual(["$UARTSET", "$UARTSTATE"]);
  // Neither reply may change the cards: the first has entries without "~", for which readPorts
  // returns undefined, and the second answers the unit's command, not the recorder's.
  callJSResult("$UARTSET,1,2;");
  callJSResult("$MX740UARTSET,1~9~9600~8~1~78;");
  await page.pass(0);
  const values = (name: string) =>
    [0, 1, 2].map((card) => byId(`phaseTwo-ComSettings-lang-comItem-${card}-${name}Value`)?.textContent);
  // Function 500 lies beyond the list of names, so its field stays empty, unlike that of function
  // 0, which has the name "None".
  expect(values("field1")).toEqual(["Fuel Level", "", "None"]);
  expect(values("field5")).toEqual(["No check", "", "Even parity check"]);
  expect(values("status")).toEqual(["Loss of Signal", "--", "--"]);
  byId("phaseTwo-ComSettings-btn-com-item-2")?.click();
  // The third card leads to index 5, because the address carries the port's number and not its
  // place in the list.
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/ComInfo?index=5");
});

test("firmware without port states gets no status line and no complaint", async () => {
  const page = await openDevicePage(ComSettings, { commands: { $UARTSTATE: silent } });
  // A complaint about the missing reply could come late, so its absence is checked only after a
  // long wait.
  await page.pass(10_000);
  expect(page.text()).toContain("Fuel Level");
  expect(page.text()).not.toMatch(/Status|failed/);
});

test("the unit's list asks with the unit's commands", async () => {
  const page = await openDevicePage(MX740ComSettings);
  expect(page.sent).toEqual(["$MX740UARTSET", "$MX740UARTSTATE"]);
  expect(byId("phaseTen-MX740ComSettings-lang-status_0")?.textContent).toBe("Normal");
  byId("phaseTen-MX740ComSettings-btn-detail_2")?.click();
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/MX740ComInfo?index=3");
});

// The sensor type is the seventh value of the port's setting, and the tank that names this port is
// written after it.
test("a new baud rate keeps the tank's sensor type, outlasts a lost link, and is written once", async () => {
  const page = await openPort("2");
  expect(page.sent.splice(0)).toEqual(["$UARTSET", "$OILPARAMV3", "$OILLISTPARAM"]);
  await page.pick("Baud rate", "19200");
  const before = page.vehicle.query("$UARTSET") ?? "";
  // This reply still holds the old baud rate. It must not undo the choice on the screen, and the
  // same reply after Save must not cause a second write.
  callJSResult(before);
  await page.tap("Save");
  callJSResult(before);
  await page.pass(2000);
  // The tank goes out as tankTypeSetting writes it: the reserved 0 stays a 0 and no comma ends the
  // line, unlike the setting of the tank's own page.
  expect(page.sent).toEqual([
    "$UARTSET,2,3,19200,8,1,78,1",
    "$OILPARAMV3,1,1,15,4,400,4095,0,0,2,0,25*100,50*100,75*100,100*100",
  ]);
  // This rate is never saved, so Query has to replace it with the 19200 that the vehicle stored.
  await page.pick("Baud rate", "300");
  await page.tap("Query");
  await page.pass(1000);
  expect(page.row("Baud rate").textContent).toContain("19200");
});

/**
 * The parity comes as position "1"; the saved line has its character code, 79, as portParity gives
 * it.
 */
const fuelPort = { $UARTSET: "$UARTSET,7~3*0*3~9600~8~1~1;", $GASOLINETYPE: "$GASOLINETYPE,2;" };
const line = "$UARTSET,7,3,9600,8,1,79";
// Each case has a label, the replies that replace those of fuelPort, the firmware version and the
// settings that Save must send. A type of 7 goes back although no list names it. The short record
// has no data bits, stop bits or parity, so portSetting returns null and nothing is sent. Function
// 500 and parity X have no names but are kept, and no fuel type follows, since the port doesn't
// serve fuel.
test.each<[string, Commands, string, string[]]>([
  ["the default type where no tank names the port", {}, "3.0.11", [`${line},2`, "$GASOLINETYPE,2"]],
  ["its own type where none is listed", { $OILLISTPARAM: silent }, "3.1.0", [`${line},2`, "$GASOLINETYPE,2"]],
  [
    "its own type, whatever is listed",
    { $GASOLINETYPE: "$GASOLINETYPE,7;", $OILLISTPARAM: "$OILLISTPARAM,2,3,1;" },
    "3.1.0",
    [`${line},7`, "$GASOLINETYPE,7"],
  ],
  ["no second setting on old firmware", {}, "3.0.9", [`${line},0`]],
  [
    "the first accepted where it has none",
    { $GASOLINETYPE: "$GASOLINETYPE;" },
    "3.1.0",
    [`${line},0`, "$GASOLINETYPE,0"],
  ],
  [
    "the type of an old recorder's one sensor",
    { $OILPARAMV3: "$OILPARAMV3,3,5,15,0,400,4095,0,62,250;", $GASOLINETYPE: silent },
    "3.1.0",
    [`${line},3`, "$GASOLINETYPE,3"],
  ],
  ["nothing before it is read", { $UARTSET: silent }, "3.1.0", []],
  ["nothing of a short record", { $UARTSET: "$UARTSET,7~3~9600;" }, "3.1.0", []],
  ["codes without a name as they came", { $UARTSET: "$UARTSET,7~500~1~8~1~X;" }, "", ["$UARTSET,7,500,1,8,1,X"]],
])("a port saves %s", async (_, commands, version, settings) => {
  // fuelPort has only port 7, so index 1 finds no such number and means the first place, as in
  // positionOf.
  const page = await openPort("1", { ...fuelPort, ...commands }, version);
  // Setting the length empties the array in place, so the page goes on logging into the same one
  // and only the commands of Save are compared.
  page.sent.length = 0;
  await page.tap("Save");
  expect(page.sent).toEqual(settings);
  if (settings.length === 0) expect(page.text()).toMatch(/please wait|Setup failed/);
});

test.each([
  ["another default", {}],
  ["no default", { $GASOLINETYPE: silent }],
])("a port that becomes one for fuel gets a type that the recorder accepts, with %s", async (_, other) => {
  // acceptedTypes skips the first field, so the recorder accepts 3 and 1. They are put in the
  // order of the known types, which makes 1 the first; the default 2 of fuelPort is not among
  // them.
  const known = { $UARTSET: "$UARTSET,1~0*0*3~9600~8~1~78;", $OILLISTPARAM: "$OILLISTPARAM,2,3,1;" };
  const page = await openPort("1", { ...fuelPort, ...known, ...other });
  await page.pick("Model", "Fuel Level");
  await page.pass(10_000);
  expect(page.text()).not.toContain("named no fuel sensor types");
  await page.tap("Save");
  expect(page.sent.slice(-2)).toEqual(["$UARTSET,1,3,9600,8,1,78,1", "$GASOLINETYPE,1"]);
});

test("a fuel port waits for its type, and says when none comes", async () => {
  // fuelPort does answer with a type of its own, 2, but that isn't enough while the replies about
  // the tanks and about the accepted types are both missing.
  const page = await openPort("1", { ...fuelPort, $OILPARAMV3: silent, $OILLISTPARAM: silent });
  page.sent.length = 0;
  await page.tap("Save");
  expect(page.text()).toContain("please wait");
  await page.pass(10_000);
  expect(page.text()).toContain("named no fuel sensor types");
  page.sent.length = 0;
  await page.tap("Save");
  expect([page.sent, page.text().includes("Setup failed")]).toEqual([[], true]);
});

test("a Save that waits for the fuel type doesn't leave after Query", async () => {
  const page = await openPort("1", { $UARTSET: "$UARTSET,7~49*0*3~9600~8~1~78;", $OILPARAMV3: silent });
  await page.tap("Save");
  await page.pass(1000);
  // The new Query stays without an answer, so only the earlier Save could still send a setting.
  page.vehicle.change("$UARTSET", silent);
  await page.tap("Query");
  await page.pass(15_000);
  // The comma tells a setting from the bare query, which may well be in the log.
  expect(page.sent).not.toContainEqual(expect.stringContaining("$UARTSET,"));
});

test("a port for something else keeps its fuel type, also when the recorder left the question out once", async () => {
  const port = { $UARTSET: "$UARTSET,7~49*0*3~9600~8~1~78;", $GASOLINETYPE: silent };
  const page = await openPort("1", { ...fuelPort, ...port, $OILLISTPARAM: "$OILLISTPARAM,2,3,1;" });
  await page.tap("Save");
  // Save asks again for the type that didn't come at the opening, and holds the port's setting
  // back until it is there.
  expect([page.sent.at(-1), page.text().includes("please wait")]).toEqual(["$GASOLINETYPE", true]);
  page.vehicle.change("$GASOLINETYPE", "$GASOLINETYPE,2;");
  await page.pass(5000);
  // No second tap is needed: the waiting Save goes out with the type. The port keeps its 2 though
  // the recorder lists only 3 and 1, and no "$GASOLINETYPE" setting follows, as the port serves
  // something else.
  expect(page.sent.slice(-2)).toEqual(["$GASOLINETYPE", "$UARTSET,7,49,9600,8,1,78,2"]);
});

// For mode 1 port 2 wins because it runs function 48; port 3 comes later but only offers it. For
// mode 2 port 3 is taken, and its function 15 is written back unchanged.
test.each([
  ["1", "Audible and visual alarm · S/N 2", "$UARTSET,2,48,9600,8,1,78"],
  ["2", "Card reader · S/N 3", "$UARTSET,3,15,300,8,1,78"],
])("mode %s finds the last port that serves it, or else could", async (mode, title, setting) => {
  const commands = { $UARTSET: "$UARTSET,1~0*0*9*50~9600~8~1~78,2~48~9600~8~1~78,3~15*9*48~300~8~1~78;" };
  const page = await openDevicePage(ComInfo, { start: { param: `ComInfo@$UARTSET@${mode}` }, commands });
  await page.tap("Save");
  expect([page.text().includes(title), page.sent.at(-1)]).toEqual([true, setting]);
});

test("without such a port the page says so and has no bar", async () => {
  const page = await openDevicePage(ComInfo, { start: { param: "ComInfo@$UARTSET@2" }, commands: fuelPort });
  expect(document.querySelector(".van-empty")?.textContent).toContain("does not support the card reader");
  expect(page.text()).not.toContain("Save");
});

test("the unit's editor takes only the unit's ports", async () => {
  const page = await openDevicePage(MX740ComInfo, { path: "/MX740ComInfo?index=3", start: { version: "3.1.0" } });
  // The reply lists the recorder's own ports. If the editor took it, the setting below would not
  // be that of the unit's port 3.
  callJSResult(page.vehicle.query("$UARTSET") ?? "");
  await page.pick("Model", "Fuel Level");
  await page.tap("Save");
  expect(page.sent.slice(-2)).toEqual(["$MX740UARTSET,3,3,115200,8,1,78,1", "$GASOLINETYPE,1"]);
  expect(page.vehicle.query("$MX740UARTSTATE")).toContain("3*0");
});
