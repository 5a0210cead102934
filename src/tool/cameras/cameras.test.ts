// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { h } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { fakeSockets } from "../../../test/fakeSocket.ts";
import { deliverLive, fakeDecoders, videoEvents } from "../../../test/video/pageVideo.ts";
import { pant } from "../../protocol/platform/frame.ts";
import { QlcsMediaResponseSchema, QlcsRealtimePreviewRequestSchema } from "../../protocol/platform/gen/media_pb.ts";
import { decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { closeTopmost } from "../../ui/backKey.ts";
import { callJSResult } from "../host/answers.ts";
import { router } from "../router.ts";
import MultiChannelVideo from "./MultiChannelVideo.vue";
import NewCameraInfo from "./NewCameraInfo.vue";
import NewCameraSettings from "./NewCameraSettings.vue";
import CameraInfo from "./snapshots/CameraInfo.vue";
import CameraSettings from "./snapshots/CameraSettings.vue";

const platform = { appType: "2", url: "fleet:7337", videoUrl: "fleet:7335", deviceId: "D1", sessionId: "s" };
const media = (StreamData: string) => encodeData(30001, { StreamData, nType: 99 }, QlcsMediaResponseSchema);
/**
 * Accepts the connection before it reads the first message sent on it, so mapping this over the
 * sockets also moves them on.
 */
const requestOf = (socket?: { accept(): void; sent: Uint8Array[] }) => {
  socket?.accept();
  return decodeData(socket?.sent[0] ?? new Uint8Array(), QlcsRealtimePreviewRequestSchema).body;
};

/**
 * The second camera has channel 3, so its place 1, its channel 3 and the 2 of channels counted
 * from 0 can't be mixed up unnoticed. It is off, and it names code 2 twice.
 */
const entries = ["1#3:1*2*3", "3#0:1*2*2*3"];
const $CAMERAMODE = { record: `$CAMERAMODE,0,${entries};`, set: () => true };

async function open(...[component, options]: Parameters<typeof openDevicePage>) {
  const played = fakeDecoders();
  const sockets = fakeSockets();
  const page = await openDevicePage(component, { ...options, commands: { $CAMERAMODE, ...options?.commands } });
  // An element that isn't there is passed over without an error, so a wrong selector shows only in
  // what the test expects afterwards.
  const click = async (selector: string, place = 0) => {
    document.querySelectorAll<HTMLElement>(selector)[place]?.click();
    await page.pass(0);
  };
  // A query is a bare name such as $MIRROR, while a setting carries fields; the comma tells them
  // apart.
  const settings = () => page.sent.filter((command) => command.includes(","));
  return { page, played, sockets, click, settings };
}

/**
 * What was put into the route's query, each value as JSON. An empty object means that the page
 * wasn't left.
 */
const handed = () =>
  Object.fromEntries(
    Object.entries(router.currentRoute.value.query).map(([key, text]) => [key, JSON.parse(String(text))]),
  );
const pictures = () => [...document.querySelectorAll("img")].map((image) => image.getAttribute("src"));
const snapshot = (picture: string, channel: number) =>
  Reflect.get(globalThis, "callJSResult_IMG")(200, picture, String(channel));

// Nothing is sent by 599 ms; 1000 ms later there is still no preview, and one more ms starts it.
// Channel 3 is the second entry, so its picture is drawn at place 1. The later query adds no
// second event 2, and the stop, event 3, comes once.
test("the list: the entry's command after 500 ms, video by list position, and Query leaves the previews alone", async () => {
  const start = { param: "CameraSettings@$CAMERAMODE@0@5@x@8@treeDemo_52#icon_home_8@remote" };
  const { page, played } = await open(NewCameraSettings, { start, firstWait: 599 });
  expect(page.sent).toEqual([]);
  await page.pass(1000);
  expect(videoEvents(page.posted)).toEqual([]);
  await page.pass(1);
  deliverLive(3, "0a");
  expect(played).toEqual([[1, "0a", 98]]);

  await page.tap("Query");
  await page.pass(3000);
  page.close();
  const playArr = [
    { ch: 1, str: entries[0], streamType: 1 },
    { ch: 3, str: entries[1], streamType: 1 },
  ];
  expect(videoEvents(page.posted)).toEqual([
    { eventId: 2, data: { playArr } },
    { eventId: 3, data: {} },
  ]);
});

// At 1200 ms the previews haven't started, as they need 1600. Leaving must drop the pending start:
// 3000 ms later there is only the stop, event 3.
test("a quick tap on a tile opens no stream afterwards", async () => {
  const { page, click } = await open(NewCameraSettings, { firstWait: 1200 });
  await click(".tile", 1);
  await page.pass(3000);
  expect(videoEvents(page.posted).map(({ eventId }) => eventId)).toEqual([3]);
});

// The second radio leaves an unsaved format, so a tap on a tile asks first. The 1000 ms after
// Cancel would reveal a stop or a restart.
test("who stays at the question about an unsaved format keeps the live pictures", async () => {
  const { page, click } = await open(NewCameraSettings, { firstWait: 3000 });
  const events = () => videoEvents(page.posted).map(({ eventId }) => eventId);
  await click(".van-radio", 1);
  await click(".tile", 1);
  await page.tap("Cancel");
  await page.pass(1000);
  expect(events()).toEqual([2]);
  await click(".tile", 1);
  await page.tap("Confirm");
  expect(events()).toEqual([2, 3]);
});

// Channels 1 and 3 are asked for as 0 and 2, while the second socket's picture still goes to place
// 1.
test("through the platform the list asks for channels from 0, and its sockets end with it", async () => {
  const { page, sockets, played } = await open(NewCameraSettings, { start: platform, firstWait: 1100 });
  expect(sockets.map(requestOf)).toMatchObject([{ nChn: 0 }, { nChn: 2 }]);
  sockets[1]?.deliver(media("0b"));
  expect(played).toEqual([[1, "0b", 99]]);
  page.close();
  expect(sockets.map(({ isClosed }) => isClosed)).toEqual([true, true]);
});

// A setting carries the format and the bare codes, without channels: 1, then 3 and 0. The handed
// allCmd still begins with 0, because Save changes a copy and only a reply replaces the list's own
// fields.
test("the list saves the video format, and hands a camera over", async () => {
  const { page, click, settings } = await open(NewCameraSettings);
  await click(".van-radio", 1);
  await page.tap("Save");
  expect(settings()).toEqual(["$CAMERAMODE,1,3,0"]);
  await click(".tile", 1);
  await expect.poll(handed).toEqual({
    channel: 2,
    e: entries[1],
    index: 1,
    allCmd: ["0", ...entries],
    nowCmd: "$CAMERAMODE",
  });
});

// One entry that can't be read, such as oops, makes readCameraMode refuse the whole reply. The
// format then stays unset, and save gives null instead of a command.
test.each(["$CAMERAMODE;", "$CAMERAMODE,0,1#3:1,oops;"])("the list saves nothing after %s", async (reply) => {
  const { page, settings } = await open(NewCameraSettings, { commands: { $CAMERAMODE: reply } });
  await page.tap("Save");
  expect([settings(), page.text()]).toEqual([[], expect.stringContaining("Setup failed")]);
});

/**
 * The edited camera is second in the handed fields, in the recorder's record and in $MIRROR alike,
 * since it is found by its place. The 7 is a field beyond the two flags, which has to survive a
 * save.
 */
const editing = (e: string, $MIRROR = "$MIRROR,1*0*0,3*0*0*7;") => ({
  handed: { e, index: 1, allCmd: ["0", entries[0], e], nowCmd: "$CAMERAMODE" },
  commands: { $CAMERAMODE: { ...$CAMERAMODE, record: `$CAMERAMODE,0,${entries[0]},${e};` }, $MIRROR },
});

// The title counts places, so channel 3 is Camera 2. Switching on takes the first supported code,
// 1; 1080P is the third name, so code 3; switching off gives 0. The third checkbox is the vertical
// flag, and each Save sends all of $MIRROR before $CAMERAMODE.
test("the editor switches a camera on at its first resolution, mirrors it, and plays the entry's channel", async () => {
  const { page, click, settings } = await open(NewCameraInfo, editing("3#0:1*2*2*3"));
  expect([page.sent, page.text()]).toEqual([["$CAMERAMODE", "$MIRROR"], expect.stringContaining("Camera 2 Settings")]);
  expect(videoEvents(page.posted)).toMatchObject([{ data: { playArr: [{ ch: 3 }] } }]);
  await click(".van-checkbox", 0);
  await click(".van-checkbox", 2);
  await page.tap("Save");
  await page.pick("Resolution", "1080P");
  await page.tap("Save");
  await click(".van-checkbox", 0);
  await page.pass(1000);
  await page.tap("Save");
  expect(settings()).toEqual(["1", "3", "0"].flatMap((code) => ["$MIRROR,1*0*0,3*0*1*7", `$CAMERAMODE,0,3,${code}`]));
});

// Code 12 is past the eight names and still goes out unchanged. Where $MIRROR has no entry at
// place 1, mirrorSetting gives null, and the camera's code isn't sent either.
test.each([
  ["a code without a name", "3#12:1*12", undefined, ["$MIRROR,1*0*0,3*0*0*7", "$CAMERAMODE,0,3,12"]],
  ["no supported codes", "3#2", undefined, ["$MIRROR,1*0*0,3*0*0*7", "$CAMERAMODE,0,3,2"]],
  ["no mirror entry", "3#2:2", "$MIRROR,1*0*0;", []],
])("the editor's Save with %s", async (_, e, mirror, expected) => {
  const { page, settings } = await open(NewCameraInfo, editing(e, mirror));
  await page.tap("Save");
  expect(settings()).toEqual(expected);
});

// The handed fields hold format 0 but the recorder answers 1, and the setting must use the 1. With
// 3000 ms per reply, the two mirror boxes are missing at 6100 ms and there at 6300.
test("on a slow line the editor shows no mirroring before it was read, and keeps the list's late Save", async () => {
  const options = editing("3#2:2", "$MIRROR,1*0*0,3*0*1;");
  options.commands.$CAMERAMODE.record = `$CAMERAMODE,1,${entries[0]},3#2:2;`;
  const { page, settings } = await open(NewCameraInfo, { ...options, delay: 3000, firstWait: 6100 });
  const boxes = () => [...document.querySelectorAll(".van-checkbox")].map((box) => box.getAttribute("aria-checked"));
  expect(boxes()).toEqual(["true"]);
  await page.pass(200);
  expect(boxes()).toEqual(["true", "false", "true"]);
  await page.tap("Save");
  expect(settings()).toEqual(["$MIRROR,1*0*0,3*0*1", "$CAMERAMODE,1,3,2"]);
});

test("a camera that names no resolutions says so", async () => {
  const { page } = await open(NewCameraInfo, editing("3#2"));
  page.row("Resolution").click();
  await page.pass(0);
  expect(page.text()).toContain("does not support setting resolution");
});

// Picture b is the second of two, so the count is full: c is ignored, and no third snapshot is
// asked for. The tap before that must leave the route's query empty.
test("snapshots over Wi-Fi come one after the other, and the tiles open only when all are in", async () => {
  const { page, click } = await open(CameraSettings);
  const asked = () => page.posted.flatMap((message) => (message.code === 10003 ? message.send : []));
  expect(asked()).toEqual(["$SNAPSHOT,0,5"]);
  snapshot("a", 0);
  await click(".tile");
  await page.pass(1000);
  expect(handed()).toEqual({});
  snapshot("b", 1);
  snapshot("c", 0);
  await click(".tile", 1);
  expect([asked(), pictures()]).toEqual([
    ["$SNAPSHOT,0,5", "$SNAPSHOT,1,5"],
    ["a", "b"],
  ]);
  await expect.poll(handed).toMatchObject({ e: entries[1], index: 1 });
});

// The first camera never answers, so its wait ends with an empty picture and the second is asked.
// Here channels go out as they stand, 1 and 3. The frame from pant must not settle the tile, and
// index 1 shows that the skipped camera kept its own.
test("snapshots through the platform: a silent camera is skipped after 10 s and keeps its place", async () => {
  const { page, sockets, click } = await open(CameraSettings, { start: platform });
  expect(sockets.map(requestOf)).toMatchObject([{ nChn: 1, nStream: 5, strDeviceID: "D1", sessionId: "s" }]);
  await page.pass(9100);
  expect(requestOf(sockets[1])).toMatchObject({ nChn: 3 });
  sockets[1]?.deliver(pant(7));
  sockets[1]?.deliver(media("QUJD"));
  await page.pass(0);
  await click(".tile", 1);
  await expect.poll(handed).toMatchObject({ index: 1, img: "data:image/png;base64,QUJD", deviceId: "D1" });

  await page.tap("Query");
  await page.pass(100);
  expect(pictures()).toEqual([]);
  page.close();
  expect(sockets.map(({ url, isClosed }) => [url, isClosed])).toEqual(Array(3).fill(["ws://fleet:7335/ws", true]));
});

// The handed device D2 wins over D1 from the start values. The host is asked by place, 1, and the
// media server by channel, 3. Query takes the old picture away and closes the first socket, so one
// stays open.
test("the editor with a snapshot: one socket at a time on port 9335, and the recorder's picture after its replies", async () => {
  const options = editing("3#2:2");
  const { page, sockets } = await open(CameraInfo, {
    ...options,
    handed: { ...options.handed, img: "old", deviceId: "D2" },
    start: platform,
  });
  expect([pictures(), page.posted.at(-1)]).toEqual([["old"], { code: 10003, send: "$SNAPSHOT,1,5" }]);
  expect(requestOf(sockets[0])).toMatchObject({ nChn: 3, strDeviceID: "D2" });
  sockets[0]?.deliver(media(""));
  await page.tap("Query");
  expect([pictures(), sockets.map(({ isClosed }) => isClosed)]).toEqual([[], [true, false]]);
  snapshot("new", 0);
  await page.pass(0);
  expect(pictures()).toEqual(["new"]);
  page.close();
  expect(sockets[1]).toMatchObject({ url: "ws://fleet:9335/ws", isClosed: true });
});

const embedded = (props: object) => ({ render: () => h(MultiChannelVideo, props) });

// At 199 ms only the first socket exists. The reply is then handed in directly, and its second
// code is 0, hence the notice.
test("all channels side by side: sockets with TLS 100 ms apart, a notice for a camera that is off, an overlay, a full screen", async () => {
  const { page, sockets } = await open(embedded({ channelMode: "1" }), { start: platform, firstWait: 199 });
  expect(sockets.map(({ url }) => url)).toEqual(["wss://fleet:8366/ws"]);
  callJSResult($CAMERAMODE.record);
  await page.pass(500);
  expect(sockets.map(requestOf)).toMatchObject([{ nChn: 0 }, { nChn: 1 }]);
  expect(page.text()).toContain("Camera not enabled");

  for (const type of ["pointerdown", "pointerup"]) document.querySelector(".pane")?.dispatchEvent(new Event(type));
  await page.pass(0);
  document.querySelector<HTMLElement>(".overlay button")?.click();
  await page.pass(0);
  const isFull = () => document.querySelector(".pane.full") !== null;
  // The order matters: the pane is still full when it is looked at, and only then does Back end
  // the full screen.
  const seen = [isFull(), closeTopmost()]; // by the phone's Back key
  await page.pass(3999);
  expect([...seen, isFull()]).toEqual([true, true, false]);
  expect(page.text()).toContain("Channel 1");
  await page.pass(1);
  expect(page.text()).not.toContain("Channel 1");
  page.close();
  expect(sockets.every(({ isClosed }) => isClosed)).toBe(true);
});

// Channel 3 is asked for as 2. An empty list still queries the cameras but opens no socket, and
// without the platform's start values nothing is sent at all.
test.each([
  [platform, [3], ["$CAMERAMODE"], [{ nChn: 2 }]],
  [platform, [], ["$CAMERAMODE"], []],
  [{}, [3], [], []],
])("single channels: %j, %j", async (start, chnsNumber, sent, requests) => {
  const { page, sockets } = await open(embedded({ chnsNumber }), { start });
  expect([page.sent, sockets.map(requestOf)]).toMatchObject([sent, requests]);
});
