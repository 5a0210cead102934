// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { silent } from "../../../../test/devicePage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import { commands } from "../../../sample/recorder/commands/passengers.ts";
import { zoneQuery } from "./commands.ts";
import PfsCanvas from "./PfsCanvas.vue";

/**
 * "336" leads to the multi-point commands, "1336" in the first test to the older ones. `options`
 * comes last and could replace `start`.
 */
const open = (funcList = "336", options = {}) => openCanvasPage(PfsCanvas, { start: { funcList }, ...options });

test("the older protocol stores a dragged line and the direction, and the labels follow the recorder", async () => {
  const page = await open("1336");
  const reading = ["$AJSPFSINFO", "$AJSPFSCALIBGET,2"];
  const out = () => page.shapes().find((shape) => "text" in shape);
  // The canvas is half the calibration space in both directions, so y 220 is stored as 440. The
  // line's end stays on the zone's left edge: x remains 100, stored as 200, although the finger
  // went to 120.
  await page.drag({ x: 100, y: 180 }, { x: 120, y: 220 });
  await page.tap("Settings");
  await page.choose("Entry Direction", "Left to Right");
  expect(page.text()).not.toContain("Mode");
  // Right after the choice OUT is still at the top; it stands at the left, at (130, 180), once the
  // save has gone through and the recorder has been read again.
  expect(out()).toMatchObject({ text: "OUT", at: { x: 320, y: 80 } });
  await page.tapId("saveSetting");
  await page.pass(1500);
  expect(page.sent.slice(0, 3)).toEqual([
    ...reading,
    "$AJSPFSCALIBSET,2,200,100,1080,100,1080,620,200,620,200,440,1080,360,2",
  ]);
  // Both queries go out twice after the write. Sorting both sides leaves their order open.
  expect(page.sent.slice(3).toSorted()).toEqual([...reading, ...reading].toSorted());
  expect([page.discs()[4], out()]).toMatchObject([{ x: 100, y: 220 }, { at: { x: 130, y: 180 } }]);
});

test("another mode is stored with its own start figure", async () => {
  const page = await open();
  await page.tap("Settings");
  await page.choose("Mode", "Four-point Calibration");
  await page.tapId("saveSetting");
  // Checked before any time passes, while the write is still the last command. After the corners
  // come the direction (0), the number of points (4) and the points.
  expect(page.sent.at(-1)).toBe(
    "$AJSPFSCALIBMULPOINTSET,2,200,100,1080,100,1080,620,200,620,0,4,240,100,540,460,740,460,1040,100",
  );
  await page.pass(1500);
  // Four corners and the four points of the new figure.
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
  // The old zone has left the canvas and that of channel 4 isn't taken yet, so there is nothing to
  // save.
  expect([page.discs(), page.toast()]).toEqual([[], "Setup failed"]);
  await page.pass(2000);
  await page.tap("Refresh");
  await page.pass(500);
  // One query at opening, one on going over, one for Refresh. Since the whole list is compared, a
  // write would show up in it.
  expect(page.sent.filter((command) => command !== "$AJSPFSINFO")).toEqual(
    [2, 4, 4].map((channel) => `$AJSPFSCALIBGETMULPOINTGET,${channel}`),
  );
  expect(videoEvents(page.posted).at(-1)?.data).toEqual({ playArr: [{ ch: 4, streamType: 1 }] });
  await page.tap("Settings");
  expect([page.discs()[0], page.value("Mode")]).toEqual([{ x: 60, y: 40 }, "Four-point Calibration"]);
});

// `figure` is the end of the expected write: direction, number of points, points. The first row
// changes only the direction to 2 and keeps channel 4's own four points. The second keeps its
// direction 1 and takes a start line halfway between the zone's edges: (80 + 640) / 2 = 360.
test.each([
  ["Entry Direction", "Left to Right", "2,4,300,80,440,440,840,440,980,80"],
  ["Mode", "Two-point Calibration", "1,2,120,360,1160,360"],
])("%s: what is chosen with another channel goes to that, with its own zone", async (field, choice, figure) => {
  const page = await open();
  // Fetched before the query falls silent, to be played in later as the answer for channel 2.
  const former = page.vehicle.query(`${zoneQuery.new},2`) ?? "";
  page.vehicle.change(zoneQuery.new, silent);
  await page.tap("Refresh");
  await page.pass(200);
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  // Nothing is known of channel 4 yet, so the fields are blank rather than showing channel 2's
  // values.
  expect([page.value("Entry Direction"), page.value("Mode")]).toEqual(["", ""]);
  await page.choose(field, choice);
  await page.tapId("saveSetting");
  await page.pass(1500);
  // Both zones are asked for by now, and no answer says whose it is.
  await page.reply(former);
  expect(page.discs()).toEqual([]);
  // From here the recorder answers again, and the waiting choice can be written together with the
  // corners of channel 4, exactly once.
  page.vehicle.change(zoneQuery.new, commands[zoneQuery.new] ?? "");
  await page.pass(5000);
  expect(page.sent.filter((command) => command.includes("SET,"))).toEqual([
    `$AJSPFSCALIBMULPOINTSET,4,120,80,1160,80,1160,640,120,640,${figure}`,
  ]);
});

test("a zone that was dragged, or a choice that still waits for its zone, isn't left without a question", async () => {
  const page = await open();
  // Chooses a channel and a direction and saves; `answer` is the button to press in the dialog,
  // for the cases where one is expected.
  const goTo = async (channel: string, answer?: string) => {
    await page.choose("Channel Number", channel);
    await page.choose("Entry Direction", "Right to Left");
    await page.tapId("saveSetting");
    if (answer) await page.click(".van-dialog button", answer);
    await page.pass(1500);
  };
  await page.drag({ x: 100, y: 180 }, { x: 120, y: 220 });
  await page.tap("Settings");
  await goTo("4", "Cancel");
  // Cancel keeps the dragged line, and nothing has been sent beyond the two queries of the
  // opening.
  expect([page.discs()[4], page.sent.length]).toEqual([{ x: 100, y: 220 }, 2]);
  // With no zone coming in, the direction chosen for channel 4 has to wait, which is the second
  // case that must raise the question.
  page.vehicle.change(zoneQuery.new, silent);
  await page.tap("Settings");
  await goTo("4", "Confirm");
  await page.pass(11_000);
  expect(page.toast()).toContain("Query failed");
  await page.tap("Settings");
  await page.choose("Channel Number", "2");
  expect(page.value("Entry Direction")).toBe(""); // that was for channel 4
  await goTo("2", "Cancel");
  await page.tap("Settings");
  // Cancel brings back channel 4 together with its waiting choice.
  expect([page.value("Channel Number"), page.value("Entry Direction")]).toEqual(["4", "Right to Left"]);
  await goTo("2", "Confirm");
  page.vehicle.change(zoneQuery.new, commands[zoneQuery.new] ?? "");
  await page.tap("Refresh");
  await page.pass(6000);
  // Only channel 2 is written. Its line starts at 200,360 and not at the dragged 200,440, so
  // Confirm has dropped the drag, and channel 4's waiting choice with it.
  expect(page.sent.filter((command) => command.includes("SET,"))).toEqual([
    "$AJSPFSCALIBMULPOINTSET,2,200,100,1080,100,1080,620,200,620,3,2,200,360,1080,360",
  ]);
});

test("who keeps a dragged zone saves it with the next tap, as its own camera's", async () => {
  const page = await open();
  await page.drag({ x: 100, y: 180 }, { x: 120, y: 220 });
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  await page.choose("Entry Direction", "Right to Left");
  await page.tapId("saveSetting");
  await page.click(".van-dialog button", "Cancel");
  await page.tapId("saveOption");
  // The write goes to channel 2 with the dragged 440. Its direction is still 0: the 3 for "Right
  // to Left" was meant for channel 4 and must not slip in.
  expect(page.sent.slice(2)).toEqual([
    "$AJSPFSCALIBMULPOINTSET,2,200,100,1080,100,1080,620,200,620,0,2,200,440,1080,360",
  ]);
});

test("who keeps a camera's choice doesn't take back what was stored while the page asked", async () => {
  const page = await open("336", { delay: 3000, firstWait: 12_000 });
  const choose = async (channel: string, direction?: string) => {
    await page.tap("Settings");
    await page.choose("Channel Number", channel);
    if (direction) await page.choose("Entry Direction", direction);
    await page.tapId("saveSetting");
  };
  await choose("4", "Right to Left");
  await page.pass(5000);
  await choose("2");
  // The dialog stays open meanwhile, so that answers about channel 4 can arrive behind it.
  await page.pass(3000);
  await page.click(".van-dialog button", "Cancel");
  await page.tapId("saveOption");
  const setting = "$AJSPFSCALIBMULPOINTSET,4,120,80,1160,80,1160,640,120,640,3,4,300,80,440,440,840,440,980,80";
  // The second write must repeat direction 3. Going back to the state before the first one would
  // send channel 4's former direction, 1.
  expect(page.sent.filter((command) => command.includes("SET,"))).toEqual([setting, setting]);
});

test("a slow line doesn't pass for a silent recorder while another channel is read", async () => {
  const page = await open("336", { delay: 3000, firstWait: 8000 });
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  await page.tapId("saveSetting");
  await page.pass(3000);
  // The zone of channel 4 is still on its way: the canvas is empty, but no message may appear yet.
  expect([page.discs(), page.toast()]).toEqual([[], undefined]);
});

test("a channel that is chosen while a Refresh waits for its answer stays chosen", async () => {
  const page = await open("336", { delay: 1500, firstWait: 6000 });
  await page.tap("Refresh");
  await page.tap("Settings");
  await page.choose("Channel Number", "4");
  // Time enough for the answer about channel 2 to come in, which must not reset the field in the
  // open panel.
  await page.pass(5000);
  expect(page.value("Channel Number")).toBe("4");
});

test("a recorder without counters says so, and nothing is saved", async () => {
  const page = await open("336", { commands: { $AJSPFSINFO: "$AJSPFSINFO,;" }, firstWait: 1000 });
  expect(page.toast()).toBe("At least one passenger flow counter must be connected");
  await page.tapId("saveOption");
  // The page stops after the first query: without a counter it asks for no zone, and Save sends
  // nothing.
  expect([page.sent, page.toast()]).toEqual([["$AJSPFSINFO"], "Setup failed"]);
});
