// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import PfsCanvas from "./PfsCanvas.vue";

const open = (funcList = "336", options = {}) => openCanvasPage(PfsCanvas, { start: { funcList }, ...options });

test("the older protocol stores a dragged line and the direction, and the labels follow the recorder", async () => {
  const page = await open("1336");
  const reading = ["$AJSPFSINFO", "$AJSPFSCALIBGET,2"];
  const out = () => page.shapes().find((shape) => "text" in shape);
  await page.drag({ x: 100, y: 180 }, { x: 120, y: 220 });
  await page.tap("Settings");
  await page.choose("Entry Direction", "Left to Right");
  expect(page.text()).not.toContain("Mode");
  expect(out()).toMatchObject({ text: "OUT", at: { x: 320, y: 80 } });
  await page.tapId("saveSetting");
  await page.pass(1500);
  expect(page.sent.slice(0, 3)).toEqual([
    ...reading,
    "$AJSPFSCALIBSET,2,200,100,1080,100,1080,620,200,620,200,440,1080,360,2",
  ]);
  expect(page.sent.slice(3).toSorted()).toEqual([...reading, ...reading].toSorted());
  expect([page.discs()[4], out()]).toMatchObject([{ x: 100, y: 220 }, { at: { x: 130, y: 180 } }]);
});

test("another mode is stored with its own start figure", async () => {
  const page = await open();
  await page.tap("Settings");
  await page.choose("Mode", "Four-point Calibration");
  await page.tapId("saveSetting");
  expect(page.sent.at(-1)).toBe(
    "$AJSPFSCALIBMULPOINTSET,2,200,100,1080,100,1080,620,200,620,0,4,240,100,540,460,740,460,1040,100",
  );
  await page.pass(1500);
  expect(page.discs().length).toBe(8);
});

test("Save with another channel goes over to it and stays there, and writes nothing", async () => {
  const page = await open();
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  await page.tapId("saveSetting");
  // Neither a late reply for the old channel nor a second Save may carry its zone over.
  await page.reply(page.vehicle.query("$AJSPFSCALIBGETMULPOINTGET,2") ?? "");
  await page.tapId("saveOption");
  expect([page.discs(), page.toast()]).toEqual([[], "Setup failed"]);
  await page.pass(2000);
  await page.tap("Refresh");
  await page.pass(500);
  expect(page.sent.filter((command) => command !== "$AJSPFSINFO")).toEqual(
    [2, 4, 4].map((channel) => `$AJSPFSCALIBGETMULPOINTGET,${channel}`),
  );
  expect(videoEvents(page.posted).at(-1)?.data).toEqual({ playArr: [{ ch: 4, streamType: 1 }] });
  await page.tap("Settings");
  expect([page.discs()[0], page.value("Mode")]).toEqual([{ x: 60, y: 40 }, "Four-point Calibration"]);
});

test("a channel that is chosen while a Refresh waits for its answer stays chosen", async () => {
  const page = await open("336", { delay: 1500, firstWait: 6000 });
  await page.tap("Refresh");
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  await page.pass(5000);
  expect(page.value("Channel Number")).toBe("4");
});

test("a recorder without counters says so, and nothing is saved", async () => {
  const page = await open("336", { commands: { $AJSPFSINFO: "$AJSPFSINFO,;" }, firstWait: 1000 });
  expect(page.toast()).toBe("At least one passenger flow counter must be connected");
  await page.tapId("saveOption");
  expect([page.sent, page.toast()]).toEqual([["$AJSPFSINFO"], "Setup failed"]);
});
