// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { Component } from "vue";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import type { Commands } from "../../sample/recorder/vehicle.ts";
import { callJSResult } from "../host/answers.ts";
import AudioFrequency from "./AudioFrequency.vue";
import BootPreview from "./BootPreview.vue";
import GNSSBasicSettings from "./GNSSBasicSettings.vue";
import PreviewOverlay from "./PreviewOverlay.vue";
import SessionSettings from "./SessionSettings.vue";
import { screenLayouts } from "./screenLayouts.ts";

async function open(component: Component, commands: Commands = {}, start = {}) {
  const page = await openDevicePage(component, { commands, start: { version: "3.1.0", ...start }, firstWait: 3000 });
  /** The settings of one press, once all answers have come or are overdue. */
  async function save() {
    await page.pass(10_000);
    page.sent.length = 0;
    await page.tap("Save");
    return page.sent;
  }
  async function click(selector: string, ...places: number[]) {
    for (const place of places) {
      document.querySelectorAll<HTMLElement>(selector)[place]?.click();
      await page.pass(0);
    }
  }
  return { page, save, click };
}

const media = "$STORAGE,CIRCLE*2*,SD*1*1,SD1*0*1,USB*1*0,EXT*1*0;";
const screen = "$SCREENMODE,0*1*2,9,A*B,3,012,7,01,1;";

test.each<[Component, string, object, string[]]>([
  [SessionSettings, media, {}, ["$STORAGE,CIRCLE*1*0,SD*1*0,SD1*0*1,USB*1*0,EXT*1*0,"]],
  [SessionSettings, media, { version: "0.3.0" }, ["$STORAGE,1,0,0,0,0,1,0,0,0,1,0,0"]],
  [SessionSettings, "$STORAGE,HDD1;", {}, []],
  [SessionSettings, "$STORAGE,;", {}, []],
  [PreviewOverlay, "$PREVIEWOSD,3*99*1*2*4,2#1#0#;", {}, ["$PREVIEWOSD,1*0,2*0,3*1,4*1,"]],
  [PreviewOverlay, "$PREVIEWOSD;", {}, []],
  [GNSSBasicSettings, "$GPSINTERVAL,5,;", {}, ["$GPSINTERVAL,5,,15,15"]],
  [BootPreview, screen, {}, ["$SCREENMODE,9,0,7,1", "$PREVIEWMULTI,vh*9*3*1*2*4"]],
  [BootPreview, "$SCREENMODE,0*1,0,A*B,2;", {}, ["$SCREENMODE,0,2"]],
  [BootPreview, screen, { version: "3.0.0" }, ["$SCREENMODE,9,0", "$PREVIEWMULTI,vh*9*3*1*2*4"]],
  [BootPreview, "$SCREENMODE,0;", {}, []],
  [AudioFrequency, "$AUDIOSETV3,12,3,9,0,4;", {}, ["$AUDIOSETV3,12,3,9,0,4", "$AUDIOSWITCH,1", "$MLK530,80,1"]],
  [
    AudioFrequency,
    "$AUDIOSETV3,1,3,4,2,4,4,2;",
    { funcList: "1,83" },
    ["$AUDIOSETV3,1,3,4,2", "$AUDIOSWITCH,1", "$MLK530,80,1"],
  ],
  [AudioFrequency, "$AUDIOSETV3,x;", {}, ["$AUDIOSWITCH,1", "$MLK530,80,1"]],
])("%#: saved untouched", async (component, reply, start, settings) => {
  const { page, save } = await open(component, { [reply.split(/[,;]/)[0] ?? ""]: reply }, start);
  expect(await save()).toEqual(settings);
  expect(page.text()).not.toMatch(/undefined|NaN/);
});

test.each<[Component, string[]]>([
  [SessionSettings, ["$STORAGE"]],
  [PreviewOverlay, ["$PREVIEWOSD"]],
  [GNSSBasicSettings, ["$GPSINTERVAL"]],
  [BootPreview, ["$SCREENMODE"]],
  [AudioFrequency, ["$AUDIOSETV3", "$MLK530", "$AUDIOSWITCH"]],
])("%#: nothing is saved before it was read", async (component, names) => {
  const { page, save } = await open(component, Object.fromEntries(names.map((name) => [name, silent])));
  expect([await save(), page.text()]).toEqual([[], expect.stringContaining("Setup failed")]);
});

test("storage: a second tap clears its own row, never another", async () => {
  const { page, save, click } = await open(SessionSettings);
  await click(".van-radio", 0, 2, 4);
  expect(await save()).toEqual(["$STORAGE,CIRCLE*1*1,HDD1*1*0,SD1*1*0,EXT*1*0,"]);
  await click(".van-radio", 2, 5, 0, 0);
  await save();
  expect(page.vehicle.query("$STORAGE")).toBe("$STORAGE,CIRCLE*1*1,HDD1*1*0,SD1*0*0,EXT*0*1;");
});

test("audio without the alarm unit, under the command's older name: the switch is asked after 2 s", async () => {
  const commands = { $MLK530: silent, $AUDIOSETV3: { query: () => "$AUDIOSET,1,2,4,0,3,45,;" } };
  const page = await openDevicePage(AudioFrequency, { commands, firstWait: 2599 });
  expect(page.sent.splice(0)).toEqual(["$AUDIOSETV3", "$MLK530"]);
  await page.pass(20_000);
  await page.tap("Save");
  expect(page.sent).toEqual(["$AUDIOSWITCH", "$MLK530", "$AUDIOSETV3,1,2,4,0,3", "$AUDIOSWITCH,1"]);
});

test("audio on a slow line: nothing is shown before it was read, and what is set stays", async () => {
  const page = await openDevicePage(AudioFrequency, { delay: 3000, firstWait: 5400 });
  const overlay = () =>
    page.row("Preview sound overlay").querySelector("[role=checkbox]")?.getAttribute("aria-checked");
  expect([overlay(), page.row("Sound and light alarm volume (52~100)").textContent]).toEqual([
    undefined,
    expect.stringContaining("80"),
  ]);
  await page.pass(200);
  page.row("Preview sound overlay").click();
  await page.pass(3000); // the switch was asked for twice
  expect(overlay()).toBe("false");
});

test("audio: what a finger has drawn stays, whatever comes late", async () => {
  const { page, save } = await open(AudioFrequency);
  const handle = document.querySelector(".van-slider__button-wrapper");
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 100, 10));
  for (const [type, clientX] of [
    ["touchstart", 1000],
    ["touchmove", 0],
    ["touchend", 0],
  ] as const)
    handle?.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches: [{ clientX, clientY: 0 }] }));
  callJSResult(page.vehicle.query("$AUDIOSETV3") ?? "");
  expect((await save())[0]).toMatch(/^\$AUDIOSETV3,0,/);
});

test("audio: another format asks about the restart, once", async () => {
  const { page, save, click } = await open(AudioFrequency);
  expect(page.sent).toEqual(["$AUDIOSETV3", "$MLK530", "$AUDIOSWITCH"]);
  await page.pick("audio format", "G711A");
  expect(await save()).toEqual([]);
  await click(".van-dialog__cancel", 0);
  expect(await save()).toEqual([]);
  await click(".van-dialog__confirm", 0);
  expect(page.sent[0]).toBe("$AUDIOSETV3,6,7,4,3,8");
  expect(await save()).toHaveLength(3);
});

test("boot preview: a channel stands in one window, edits stay with their mode, and Query has no toast", async () => {
  const $SWITCHCHN = "$SWITCHCHN,0*No,1*CH1,2*CH2,3*CH3,4*CH4,5*PollingMode;";
  const { page, save } = await open(BootPreview, { $SWITCHCHN });
  await page.pick("AV 1", "CH2");
  expect(page.text()).toContain("CH2 It has been occupied");
  await page.pick("AV 2", "No");
  await page.pick("AV 3", "No");
  await page.pick("AV 1", "CH2");

  await page.tap("1Single screen");
  expect(page.text()).not.toContain("AV 1");
  await page.pick("preview channel", "CH3");
  await page.pick("Polling interval", "1 minute");
  expect(await save()).toEqual(["$SCREENMODE,0,3,5,1"]);
  await page.tap("1234Four screens 1-4");
  expect(await save()).toEqual(["$SCREENMODE,1,3,5,1", "$PREVIEWMULTI,quad*1*2*0*0*4"]);

  await page.pass(5000);
  await page.tap("Query");
  await page.pass(2000);
  expect(page.text()).not.toContain("Query command succeeded");
  expect(["Polling interval", "AV 1"].map((label) => page.row(label).querySelector(".value")?.textContent)).toEqual([
    "1 minute",
    "CH2",
  ]);
});

test("each screen layout has its number of windows and fills the screen", () => {
  expect(screenLayouts.map(({ windows }) => windows.length)).toEqual([
    1, 4, 6, 8, 9, 4, 2, 2, 3, 4, 4, 5, 5, 3, 3, 12, 6,
  ]);
  for (const { windows } of screenLayouts)
    expect(windows.reduce((area, [, , width, height]) => area + width * height, 0)).toBe(144);
});

test("overlay items are kept by the sample recorder", async () => {
  const { page, save, click } = await open(PreviewOverlay);
  await click(".van-checkbox", 0, 6);
  await save();
  expect(page.vehicle.query("$PREVIEWOSD")).toContain(",0#1#1#1#1#0#1#0#");
});

test("an interval takes digits only, and a fraction is refused", async () => {
  const { page, save } = await open(GNSSBasicSettings);
  for (const typed of ["6,5", "6.5"]) {
    await page.type("Sleep", typed);
    expect([await save(), page.row("Sleep").textContent]).toEqual([[], expect.stringContaining("Leave out ,")]);
  }
  await page.type("Sleep", "-60s");
  expect(await save()).toEqual(["$GPSINTERVAL,30,60,30,5"]);
});
