// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { h, reactive, ref } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { type FakeSocket, fakeSockets } from "../../../test/fakeSocket.ts";
import { deliverLive, fakeDecoders, videoEvents } from "../../../test/video/pageVideo.ts";
import { pant, sendBuffer } from "../../protocol/platform/frame.ts";
import { QlcsMediaResponseSchema, QlcsRealtimePreviewRequestSchema } from "../../protocol/platform/gen/media_pb.ts";
import { decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { useCarStore } from "../stores.ts";
import CalibVideoPlay from "./CalibVideoPlay.vue";

/**
 * With this start query the pane gets its pictures through a media socket; with an empty one it
 * asks the host by posted events.
 */
const platform = { appType: "2", url: "fleet:9337", videoUrl: "fleet:9335", deviceId: "D1", sessionId: "s" };
const media = (StreamData: string) => encodeData(30001, { StreamData, nType: 99 }, QlcsMediaResponseSchema);
const requestOf = (bytes = new Uint8Array() as Uint8Array) => decodeData(bytes, QlcsRealtimePreviewRequestSchema).body;

/**
 * The fakes are set up before the page opens, because the pane starts its stream on mounting. The
 * props are reactive and spread anew at each render, so a test switches the camera by assigning to
 * them.
 */
async function open(given: { channel: number | string; videoType?: 0 | 1 | 2 }, start = {}) {
  const played = fakeDecoders();
  const sockets = fakeSockets();
  const props = reactive(given);
  const pane = ref<InstanceType<typeof CalibVideoPlay>>();
  const page = await openDevicePage({ render: () => h(CalibVideoPlay, { ...props, ref: pane }) }, { start });
  return { page, props, played, sockets, pane: pane.value as InstanceType<typeof CalibVideoPlay> };
}

test("over Wi-Fi: plays a channel, switches to another, and a start that still waits ends with the close", async () => {
  const { page, props, pane, played } = await open({ channel: "2" });
  const events = () => videoEvents(page.posted.splice(0));
  expect(events()).toEqual([{ eventId: 2, data: { playArr: [{ ch: 3, streamType: 1 }] } }]);
  deliverLive(3, "000165");
  // Three hex digits are too few to count as data, and the decoder gets an empty text in their
  // place.
  deliverLive(3, "000");
  expect(played).toEqual([
    [0, "000165", 98],
    [0, "", 98],
  ]);

  pane.closeVideo();
  // The start is due 500 ms after this call. At 499 it still waits, so the close has to outdate
  // it: the host sees two closes (3, 3) and no request, even 2 s later.
  pane.playAllVideo();
  await page.pass(499);
  pane.closeVideo();
  await page.pass(2000);
  expect(events().map(({ eventId }) => eventId)).toEqual([3, 3]);

  props.channel = 0;
  // Lets Vue hand the new channel down before the pane starts. Channels count from 0 here and from
  // 1 at the host, so 0 is asked for as ch 1.
  await page.pass(0);
  pane.playAllVideo();
  await page.pass(500);
  page.close();
  expect(events()).toEqual([
    { eventId: 2, data: { playArr: [{ ch: 1, streamType: 1 }] } },
    { eventId: 3, data: {} },
  ]);
});

test("packets of the camera before don't pass for the chosen one's picture", async () => {
  const { page, props, pane, played } = await open({ channel: 0 });
  deliverLive(1, "000165");
  await page.pass(0);
  expect(pane.hasPicture).toBe(true);
  props.channel = 3;
  await page.pass(0);
  pane.closeVideo();
  pane.playAllVideo();
  await page.pass(1000);
  // A late packet of the earlier camera. It must neither reach the decoder nor set hasPicture; the
  // next one, for ch 4 (channel 3 + 1), does both.
  deliverLive(1, "000165");
  await page.pass(0);
  expect([pane.hasPicture, played.length]).toEqual([false, 1]);
  deliverLive(4, "000165");
  expect([pane.hasPicture, played.length]).toEqual([true, 2]);
});

// The last column is the wait before a new try: 2 s after a stream has ended, 15 s when it just
// falls silent, since a dead network closes no socket.
test.each([
  ["was cut", (socket?: FakeSocket) => socket?.end(false), 2000],
  ["was closed", (socket?: FakeSocket) => socket?.end(true), 2000],
  ["is silent", () => {}, 15_000],
])("through the platform: a stream that %s leaves no picture, and is asked for again", async (_, stop, ms) => {
  const { page, pane, sockets } = await open({ channel: 0 }, platform);
  sockets[0]?.accept();
  sockets[0]?.deliver(media("0a0b"));
  expect(pane.hasPicture).toBe(true);
  // The first request went out with session "s". The retry has to take the session from the store,
  // or a platform that has started anew would not know it.
  useCarStore().setSessionId("renewed");
  stop(sockets[0]);
  await page.pass(ms - 1);
  expect(sockets.length).toBe(1);
  // Long enough for the old picture to be dropped and for the retry, which is due after 1 ms, yet
  // too short for the second socket to run into its own 15 s of silence.
  await page.pass(5000);
  expect([pane.hasPicture, sockets.length, sockets[0]?.isClosed]).toEqual([false, 2, true]);
  sockets[1]?.accept();
  expect(requestOf(sockets[1]?.sent[0])).toMatchObject({ nChn: 0, sessionId: "renewed" });
  sockets[1]?.deliver(media("0a0b"));
  expect(pane.hasPicture).toBe(true);
  page.close();
  // Longer than both waits, so a timer that outlived the page would show up as a third socket.
  await page.pass(30_000);
  expect([sockets.length, sockets[1]?.isClosed]).toEqual([2, true]);
});

test("through the platform: no stream is asked for again while nobody sees the page", async () => {
  const { page, sockets } = await open({ channel: 0 }, platform);
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  sockets[0]?.end(false);
  // While the page is hidden, the retry timer just sets itself again every 2 s. That goes on for
  // 60 s without a socket, and the first round after the page is seen again opens one.
  await page.pass(60_000);
  expect(sockets.length).toBe(1);
  hidden.mockRestore();
  await page.pass(2000);
  expect(sockets.length).toBe(2);
});

test("through the platform: one socket, an acknowledgement for each frame, closed with the pane", async () => {
  const { page, pane, played, sockets } = await open({ channel: 0 }, platform);
  // The stream is already open, so a further start must not add a second socket.
  pane.playAllVideo();
  await page.pass(1000);
  const [socket] = sockets;
  expect(sockets.map(({ url }) => url)).toEqual(["ws://fleet:9335/ws"]);
  socket?.accept();
  socket?.deliver(media("0a0b"));
  // The body of this frame breaks off, so decoding reports a fault and the packet is skipped
  // before it is played or acknowledged. Two frames therefore give one acknowledgement and one
  // played packet.
  socket?.deliver(sendBuffer(30001, Uint8Array.of(0x22, 9)));
  const [request, ...rest] = socket?.sent ?? [];
  expect(requestOf(request)).toMatchObject({ strDeviceID: "D1", nChn: 0, nStream: 1, sessionId: "s" });
  expect(rest).toEqual([pant(10000)]);
  expect(played).toEqual([[0, "0a0b", 99]]);
  page.close();
  expect(socket?.isClosed).toBe(true);
  expect(videoEvents(page.posted)).toEqual([]);
});

test.each([
  ["over Wi-Fi", {}],
  ["through the platform", platform],
])(
  "%s: a picture that stands still is started anew when it is asked to, and one that moves isn't",
  async (_, start) => {
    const { page, pane, sockets } = await open({ channel: 0 }, start);
    // Counts the starts of both ways together: sockets through the platform, events 2 over Wi-Fi.
    // The posted events are not taken out, so the count runs from the opening of the page.
    const starts = () => sockets.length + videoEvents(page.posted).filter(({ eventId }) => eventId === 2).length;
    const deliver = () => {
      sockets.at(-1)?.deliver(media("0a0b"));
      deliverLive(1, "0a0b");
    };
    sockets[0]?.accept();
    await page.pass(2900);
    deliver();
    await page.pass(2900);
    // The last packet is 2.9 s old, which still counts as moving. A second later it is 3.9 s old,
    // and resuming starts the stream anew, once even for two calls in a row.
    pane.resumeVideo();
    await page.pass(1000);
    expect(starts()).toBe(1);

    pane.resumeVideo();
    pane.resumeVideo();
    await page.pass(1000);
    expect(starts()).toBe(2);
  },
);

test("a still picture: an earlier one's time-out doesn't fail the next, and a failure keeps the picture", async () => {
  const { page, pane, sockets } = await open({ channel: 0, videoType: 2 }, platform);
  const picture = () => document.querySelector("img")?.getAttribute("src");
  await page.pass(9000);
  pane.reStartImage();
  // The first request would time out at 10 s and the second at 9 + 10 = 19 s. At 18.999 s neither
  // may have shown its message.
  await page.pass(9999);
  expect(page.text()).not.toContain("Failed to get image");
  sockets[1]?.accept();
  sockets[1]?.deliver(media("QUJD"));
  await page.pass(20_000);
  expect(sockets[0]?.isClosed).toBe(true);
  expect(requestOf(sockets[1]?.sent[0])).toMatchObject({ nChn: 1, nStream: 5 });
  expect(picture()).toBe("data:image/png;base64,QUJD");

  pane.reStartImage();
  // A frame without media gives null: the mask ends and the timer is cancelled, with no message.
  sockets[2]?.deliver(Uint8Array.of(1));
  await page.pass(20_000);
  expect(page.text()).not.toContain("Failed to get image");

  pane.reStartImage();
  // An empty picture shortens the wait for the message from 10 s to 2 s. The address is replaced
  // only by a picture that has come, so the earlier one stays.
  sockets[3]?.deliver(media(""));
  await page.pass(2000);
  expect(page.text()).toContain("Failed to get image");
  expect(picture()).toBe("data:image/png;base64,QUJD");
});
