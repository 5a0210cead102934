// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { h } from "vue";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import BleInfo from "./BleInfo.vue";
import BleSettings from "./BleSettings.vue";
import BlueCalibration from "./BlueCalibration.vue";

const MAC = "D4:36:39:6A:10:2F";
/**
 * What the list hands over for slot 0: type 1 with one reading. `originTypeStr` holds the types of
 * all five slots, with -1 for an empty one.
 */
const mainTank = `/bleInfo?index=0&enable=1&type=1&mac=${MAC}&data=1^5&vendor=1&originTypeStr=1,0,-1,-1,-1`;
const newSlot = "/bleInfo?index=3&enable=&type=-1&mac=&data=&originTypeStr=1,0,-1,-1,-1";
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];

test("the list joins links, readings and vendors, and hands a slot over", async () => {
  const page = await openDevicePage(BleSettings, { commands: { $BLUETOOTHTYPE: "$BLUETOOTHTYPE,2,1;" } });
  expect(page.sent).toEqual(["$BLUETOOTHSUPPORTTYPE", "$BLUETOOTHTYPE", "$BLUETOOTHLINK", "$BLUETOOTHINFO"]);
  const cards = all("[id*=btn-detail_]");
  expect(cards).toHaveLength(5);
  // The text draws on several replies: the link, the vendor's name and the info record. The `s`
  // flag lets the pattern run across line breaks.
  expect(cards[0]?.textContent).toMatch(/Main Fuel Tank.*Enabled.*Connected.*Northgauge.*Temperature:\s+14 °C/s);

  cards[1]?.click();
  // The router changes its route asynchronously, so the query is polled.
  await expect
    .poll(() => router.currentRoute.value.query)
    .toMatchObject({ index: "1", type: "0", originTypeStr: "1,0,-1,-1,-1" });
});

test("readings that the recorder no longer has are gone after Query", async () => {
  const page = await openDevicePage(BleSettings);
  // A function, so that the text is read anew after the query.
  const card = () => all("[id*=btn-detail_]")[0]?.textContent;
  expect(card()).toContain("312.5 L");
  page.vehicle.change("$BLUETOOTHINFO", "$BLUETOOTHINFO;");
  await page.tap("Query");
  await page.pass(1000);
  // The address comes from the link and stays; the lookahead demands that no litres follow it.
  expect(card()).toMatch(new RegExp(`${MAC}(?!.* L)`));
});

test("a second Save names the type that the first one gave, unless that failed", async () => {
  const page = await openDevicePage(BleInfo, { path: mainTank });
  const save = async () => {
    await page.tap("Save");
    await page.pass(1000);
    return page.sent.at(-1);
  };
  await page.pick("Bluetooth Type", "Auxiliary Fuel Tank");
  // The second field is the new type, 2, and the third the type that the recorder still has, 1.
  expect(await save()).toBe(`$BLUETOOTHLINK,1,2,1,${MAC},1`);
  // The first save succeeded, so the slot is now named by type 2.
  expect(await save()).toBe(`$BLUETOOTHLINK,1,2,2,${MAC},1`);

  page.vehicle.change("$BLUETOOTHLINK", { set: () => false });
  await page.pick("Bluetooth Type", "Main Fuel Tank");
  await save();
  // The refused save must not move the slot's known type to 1, so the retry still names it by 2.
  expect(await save()).toBe(`$BLUETOOTHLINK,1,1,2,${MAC},1`);
});

test("an empty slot is saved without a record, but not with a wrong address or another slot's type", async () => {
  const page = await openDevicePage(BleInfo, { path: newSlot });
  await page.pick("Bluetooth Type", "Main Fuel Tank");
  expect(page.text()).toContain("This type is already in use");
  // The refused choice leaves the picker open for another one.
  expect(all("#bleInfo-picker1")).toHaveLength(1);
  await page.pick("Bluetooth Type", "Auxiliary Fuel Tank");

  await page.type("MAC", "aa-bb-cc-dd-ee-ff");
  await page.tap("Save");
  expect(page.text()).toContain("Invalid MAC address");
  await page.pass(1000);
  await page.type("MAC", " aabbccddeeff ");
  await page.tap("Save");
  // The first four commands are the page's queries. The address with hyphens sent nothing, and the
  // accepted one lost its outer spaces.
  expect(page.sent.slice(4)).toEqual(["$BLUETOOTHLINK,0,2,-1,aabbccddeeff,"]);
});

test("an info reply fills the form only behind the link reply", async () => {
  const page = await openDevicePage(BleInfo, { path: mainTank, firstWait: 0 });
  // No link has come yet, so position 0 has no slot to fill and the handed 5 L stays.
  callJSResult("$BLUETOOTHINFO,0~1~AA~1~1^9;");
  await page.pass(0);
  expect(page.row("Fuel Level").textContent).toContain("5 L");
  // By now the queries at 600 and 900 ms have been answered, links first.
  await page.pass(1000);
  expect(page.row("Fuel Level").textContent).toContain("312.5 L");
});

test("slots of one type keep their own addresses", async () => {
  const commands = {
    $BLUETOOTHLINK: "$BLUETOOTHLINK,1^2^0^A1^1,1^2^0^B2^2,1^2^0^C3^1;",
    $BLUETOOTHINFO: "$BLUETOOTHINFO,1~2~B2~1~1^20,1~2~A1~1~1^10;",
  };
  const page = await openDevicePage(BleSettings, { commands });
  const cards = all("[id*=btn-detail_]").map(({ textContent }) => textContent);
  expect(cards.slice(0, 3)).toEqual([
    expect.stringMatching(/A1.*10 L/s),
    expect.stringMatching(/B2.*20 L/s),
    expect.stringMatching(/C3(?!.* L)/s),
  ]);
  page.close();

  // The path hands over an empty slot, but index 1 picks B2 from the replies.
  const editor = await openDevicePage(BleInfo, { path: newSlot.replace("index=3", "index=1"), commands });
  expect([editor.row("MAC").querySelector("input")?.value, editor.text()]).toEqual([
    "B2",
    expect.stringContaining("20 L"),
  ]);
});

test("the scan keeps its last devices, and ends with the page", async () => {
  const page = await openDevicePage(BleInfo, { path: newSlot });
  await page.tap("Search");
  expect(all(".van-action-sheet__item--loading")).toHaveLength(1);
  // The callback is taken from the global object, where the host calls it.
  const report = Reflect.get(globalThis, "callJSResult_getBlueTooth");
  report(200, '["A1","B2"]');
  // An empty list keeps the last devices, while broken JSON and a text that is no array are
  // ignored.
  for (const text of ["[]", "{", '"C3"']) report(200, text);
  // A code other than 200 is ignored, even with a readable list.
  report(500, '["C3"]');
  await page.pass(0);
  expect(all(".van-action-sheet__item").map((row) => row.textContent)).toEqual(["A1", "B2"]);
  await page.tap("B2");
  expect(page.row("MAC").querySelector("input")?.value).toBe("B2");

  page.close();
  // One start from the tap and one stop from the closed page.
  expect(page.posted.flatMap((message) => (message.code === 10006 ? message.send : []))).toEqual([
    { eventId: 4, data: { type: 1 } },
    { eventId: 4, data: { type: 0 } },
  ]);
});

test("a load sensor's calibration holds 20 rows", async () => {
  const page = await openDevicePage(() => h(BlueCalibration, { calibType: 1 }));
  // The last of the 21 taps is refused, so 20 rows remain.
  for (let added = 0; added < 21; added++) await page.tap("Add");
  expect(page.text()).toContain("Up to 20 groups");
  expect(all("[id$=unit-value2]").map((unit) => unit.textContent)).toEqual(Array(20).fill("KG"));
});
