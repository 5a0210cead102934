// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import { fakeSockets } from "../../../test/fakeSocket.ts";
import { fakeDecoders } from "../../../test/video/pageVideo.ts";
import { pant } from "../../protocol/platform/frame.ts";
import { QlcsMediaResponseSchema, QlcsRealtimePreviewRequestSchema } from "../../protocol/platform/gen/media_pb.ts";
import { decodeData, encodeData } from "../../protocol/platform/messages.ts";
import type { StartQuery } from "../../protocol/startQuery.ts";
import PlatformStreams from "./PlatformStreams.vue";

/**
 * The fakes are set up before the page opens. The last test's canvas sizes rest on the width: an
 * enlarged canvas is as wide as the window, 391.
 */
async function open(start: StartQuery) {
  const played = fakeDecoders();
  const sockets = fakeSockets();
  window.innerWidth = 391;
  return { played, sockets, ...(await openDevicePage(PlatformStreams, { start, firstWait: 0 })) };
}

// The sockets open at 0, 100 and 200 ms, so there are two after 199 ms and the third comes with
// the next millisecond. Their address is taken from `videoUrl`, not from `url`.
test("a socket for each channel, 100 ms apart; a packet goes to the place that it names, if there is one", async () => {
  const { sockets, played, pass, close } = await open({ videoUrl: "media:8335", url: "x:8365", nChnList: "0,1,5" });
  await pass(199);
  expect(sockets.map(({ url }) => url)).toEqual(Array(2).fill("ws://media:8335/ws"));
  await pass(1);
  const last = sockets[2];
  last?.accept();
  for (const nChn of [2, 5])
    last?.deliver(encodeData(30001, { StreamData: "aa", nType: 99, nChn }, QlcsMediaResponseSchema));
  const [request, ...rest] = last?.sent ?? [];
  expect(decodeData(request as Uint8Array, QlcsRealtimePreviewRequestSchema).body).toMatchObject({
    nChn: 5,
    nStream: 1,
  });
  // Just one of the two packets may reach a decoder. `pass` isn't called after the accept, so
  // neither the request nor the two frames after it may depend on a timer.
  expect([rest, played]).toEqual([[pant(10000), pant(10000)], [[2, "aa", 99]]]);
  close();
  expect(sockets.every(({ isClosed }) => isClosed)).toBe(true);
});

// An empty list still opens one socket, but a missing list opens none, nor does an address without
// a port. In the first row 8365 stands in the host name, and port 1 gives way to 8366.
test.each([
  [{ videoUrl: "media8365:1", nChnList: "" }, ["wss://media8365:8366/ws"]],
  [{ videoUrl: "media", nChnList: "0" }, []],
  [{ videoUrl: "media:8335" }, []],
  [{ nChnList: "0" }, []],
])("%j opens %j", async (start, addresses) => {
  const { sockets, pass } = await open(start);
  await pass(1000);
  expect(sockets.map(({ url }) => url)).toEqual(addresses);
});

test("a tap enlarges one place at a time", async () => {
  const { pass } = await open({});
  async function tap(index: number) {
    document.querySelector<HTMLElement>(`[id$=fullScreen-${index}]`)?.click();
    await pass(0);
    return [...document.querySelectorAll("canvas")].map(({ width, height }) => `${width}x${height}`);
  }
  // Place 1 is left enlarged on purpose: the tap on 3 must shrink it again, and a second tap on 3
  // shrinks 3 itself.
  await tap(1);
  expect(await tap(3)).toEqual(["191x130", "191x130", "191x130", "391x260"]);
  expect(await tap(3)).toEqual(Array(4).fill("191x130"));
});
