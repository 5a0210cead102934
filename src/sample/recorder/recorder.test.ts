/*
 * Runs the sample recorder over real TCP links on the local host and checks what comes back. Each
 * test gets a fresh recorder and link. Incoming bytes go through `reader`, and the decoded
 * messages land in `replies` and `imports`, which the tests poll with `until`. Helpers such as
 * `query` and `set` send one request and wait for the next reply, so they must not overlap.
 */
import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FrameReader, packFrame, packFrames } from "../../protocol/recorder/frame.ts";
import { iconv } from "../../protocol/recorder/gbk.ts";
import { type DeviceReply, decode } from "../../protocol/recorder/reply.ts";
import { encode9101, encode9205, MessageId } from "../../protocol/recorder/requests.ts";
import {
  decode0f07,
  encode8f07,
  encode9201,
  PacketReader,
  type StreamFrame,
} from "../../protocol/recorder/transfer.ts";
import { type SampleRecorder, startSampleRecorder } from "./recorder.ts";

let recorder: SampleRecorder;
let link: Socket;
let replies: DeviceReply[];
let imports: boolean[];
const reader = new FrameReader();

async function open() {
  replies = [];
  imports = [];
  // Drops half a frame that an earlier link may have left behind.
  reader.reset();
  link = connect(recorder.port, "127.0.0.1");
  link.on("data", (bytes) => {
    for (const message of reader.feed(bytes)) {
      if (message.messageID === MessageId.ConfigImportResult) imports.push(decode0f07(message.messageBody));
      const reply = decode(message);
      // A message without a code mustn't count, since `ask` finds its reply by position.
      if (reply.code) replies.push(reply);
    }
  });
  await once(link, "connect");
}

const send = (id: number, body: string | Uint8Array) =>
  link.write(packFrame(id, typeof body === "string" ? iconv.encode(body) : body));

async function ask(id: number, body: string | Uint8Array): Promise<DeviceReply> {
  // Counted before sending: the reply to this request is the next one to arrive. An unasked text
  // in between would be taken for it.
  const count = replies.length;
  send(id, body);
  return await until(() => replies[count]);
}

/**
 * Looks every 2 ms until the condition gives something truthy, returns that value and fails the
 * test on a timeout.
 */
const until = <T>(condition: () => T) => vi.waitUntil(condition, { interval: 2 });

const query = async (text: string) => (await ask(MessageId.TextQuery, text)).data;
const set = async (text: string) => (await ask(MessageId.TextSet, text)).data;

beforeEach(async () => {
  recorder = await startSampleRecorder();
  await open();
});

afterEach(async () => {
  link.destroy();
  await recorder.stop();
});

test("answers queries, takes settings and refuses unknown ones", async () => {
  expect(await query("$WEB3VERSION")).toBe("$WEB3VERSION,TVK3.1.4;");
  expect(await set("$IOSIGNALTYPEV3,1*0,2*5")).toBe(0);
  expect(await query("$IOSIGNALTYPEV3")).toBe("$IOSIGNALTYPEV3,1*0,2*5;");
  expect(await set("$NOSUCH,1")).toBe(1);
  expect(recorder.received.map(({ text }) => text)).toContain("$IOSIGNALTYPEV3,1*0,2*5");
});

test("sends each camera's own picture", async () => {
  const first = await ask(MessageId.SnapshotRequest, "$SNAPSHOT,0,5");
  const last = await ask(MessageId.SnapshotRequest, "$SNAPSHOT,3,5");
  expect([first, last]).toMatchObject([
    { code: "0f06", channel: 0 },
    { code: "0f06", channel: 3 },
  ]);
  expect(first.data).not.toBe(last.data);
  const picture = Buffer.from(String(last.data).replace("data:image/jpg;base64,", ""), "base64").toString("hex");
  // The start and end markers of a JPEG. The channel byte that the recorder adds after the picture
  // must be gone by now.
  expect([picture.slice(0, 4), picture.slice(-4)]).toEqual(["ffd8", "ffd9"]);
});

test.each([
  ["in one frame", 1, 1],
  ["in fragments", 40_000, 2],
])("an exported parameter file brings the settings back, %s", async (_, length, frames) => {
  // The long note swells the exported file, so that it no longer fits in one frame.
  recorder.vehicle.change("$NOTE", `$NOTE,${"x".repeat(length)};`);
  const before = await query("$UARTSET");
  send(MessageId.ConfigExportRequest, "");
  await until(() => replies.length === 1 + frames);
  const file = replies.slice(1).map(({ data }) => data);
  expect(await set("$UARTSET,2,52,115200,8,1,69")).toBe(0);
  expect(await query("$UARTSET")).toContain(",2~52*");
  const body = encode8f07(iconv.encode(file.join("")));
  for (const frame of packFrames(MessageId.ConfigImportRequest, body)) link.write(frame);
  send(MessageId.ConfigImportRequest, encode8f07(iconv.encode("something else")));
  await until(() => imports.length === 2);
  expect(imports).toEqual([true, false]);
  expect(await query("$UARTSET")).toBe(before);
});

test("a test can make it fail, fall silent, speak up and damage frames", async () => {
  recorder.vehicle.change("$CAMERAMODE", { set: () => false });
  expect(await set("$CAMERAMODE,1,3,3,3,3")).toBe(1);
  recorder.silent = true;
  send(MessageId.TextQuery, "$SYSTEMINFO");
  await until(() => recorder.received.some(({ text }) => text === "$SYSTEMINFO"));
  // The message is logged and handled in the same turn, so once it shows in `received` the silence
  // has done its work.
  recorder.silent = false;
  // Two bytes take the place of the first one and go out ahead of the rest, so the reader gets a
  // damaged frame.
  recorder.line = ([_, ...frame]) => [Uint8Array.of(0x7e, 0x55), Uint8Array.from(frame)];
  send(MessageId.TextQuery, "$SUPPORTFUNCTION");
  await until(() => recorder.received.some(({ text }) => text === "$SUPPORTFUNCTION"));
  recorder.line = (frame) => Array.from(frame, (byte) => Uint8Array.of(byte));
  recorder.say("$IOSTATE,5;");
  // One reply to the setting and one unasked text; the silent and the damaged answers add nothing.
  await until(() => replies.length === 2);
  expect(replies[1]).toEqual({ code: "0f04", data: "$IOSTATE,5;" });
});

test("vanishes in the middle of a frame and comes back on the same port", async () => {
  const { port } = recorder;
  recorder.line = (frame) => [frame.subarray(0, 9)];
  // Listens before the stop, as the link may close before `stop` returns.
  const gone = once(link, "close");
  send(MessageId.TextQuery, "$WEB3VERSION");
  await once(link, "data");
  await recorder.stop();
  await gone;
  expect(replies).toEqual([]);
  recorder.line = (frame) => [frame];
  await recorder.start();
  expect(recorder.port).toBe(port);
  await open();
  expect(await query("$WEB3VERSION")).toBe("$WEB3VERSION,TVK3.1.4;");
});

/** A port that takes one of the recorder's streams. */
async function receive() {
  const frames: StreamFrame[] = [];
  const packets = new PacketReader();
  const server = createServer((socket) => {
    socket.on("data", (bytes) => frames.push(...packets.feed(bytes)));
    // A link cut by the recorder may end in an error, which would be thrown without a listener.
    socket.on("error", () => {});
    socket.once("close", () => server.close());
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  return { frames, ended: once(server, "close"), port: (server.address() as AddressInfo).port };
}

// Data type, stream type and the payload types that must arrive: 6 is sound, 98 and 99 are the
// pictures of the sub and main stream.
test.each([
  ["the main stream with sound", 0, 0, [99, 6]],
  ["the sub stream's pictures", 1, 1, [98]],
  ["sound alone", 3, 0, [6]],
])("streams %s until the link ends", async (_, dataType, streamType, payloadTypes) => {
  const { frames, ended, port } = await receive();
  send(MessageId.LiveStreamRequest, encode9101("127.0.0.1", port, 2, dataType, streamType));
  await until(() => frames.length > 3);
  expect(new Set(frames.map((frame) => frame.payloadType))).toEqual(new Set(payloadTypes));
  expect(frames[0]).toMatchObject({ channel: 2, dataType: dataType === 3 ? 3 : 0 });
  recorder.cut();
  await ended;
});

test("lists a day's recordings and downloads one of them whole", async () => {
  const day = await ask(
    MessageId.ResourceListQuery,
    encode9205(0, "24-05-09-00-00-00", "24-05-09-23-59-59", 0, 0, 0, 0),
  );
  expect(day.data).toHaveLength(64);
  // Camera 1, stream type 2 and one hour leave a single recording; the match below also checks the
  // length of the list.
  const noon = await ask(
    MessageId.ResourceListQuery,
    encode9205(1, "24-05-09-12-00-00", "24-05-09-13-00-00", 0, 0, 2, 0),
  );
  if (noon.code !== "1205" || typeof noon.data === "string") throw new Error(noon.code);
  expect(noon.data).toMatchObject([{ logicalChannelNumber: 1, streamType: 2, startTime: "24-05-09-12-30-15" }]);

  const [recording] = noon.data;
  const { frames, ended, port } = await receive();
  const request = {
    serverIP: "127.0.0.1",
    tcpPort: port,
    udpPort: port,
    logicalChannel: 1,
    avType: 0,
    streamType: 2,
    storageType: 0,
    playbackMode: 0,
    playbackSpeed: 255,
    startTime: recording?.startTime ?? "",
    endTime: recording?.endTime ?? "",
  };
  send(MessageId.PlaybackRequest, encode9201(request));
  // Nobody cuts this stream: a download ends by itself after the last picture.
  await ended;
  // The listed size has to equal the bytes received, sound excluded, as a download sends none.
  expect(frames.reduce((size, frame) => size + frame.data.length, 0)).toBe(recording?.fileSize);
});
