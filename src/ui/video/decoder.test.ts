/*
 * Runs the decoder class against the real WebAssembly module and compares what it posts with known
 * checksums. Each test gets a new `Decoder` whose messages land in `posted`, and `load` gives it a
 * module with a heap of its own. Requests go in through `onMessage` just as a worker would pass
 * them on. Fake timers are switched on only after loading, where a test drives the decode interval
 * or the clock.
 */
import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import createDecoderModule from "../../../decoder/dist/libffmpeg.mjs";
import pictures from "../../sample/clips/pictures.json";
import { Decoder, type DecoderModule } from "./decoder.ts";
import { request, response, type WorkerRequest, type WorkerResponse } from "./messages.ts";

const init: WorkerRequest = { t: request.kInitDecoderReq, s: 500_000, c: 5_000_000 };
const open: WorkerRequest = { t: request.kOpenDecoderReq };
const wasmBinary = readFileSync("decoder/dist/libffmpeg.wasm");

let posted: WorkerResponse[];
let decoder: Decoder;
const load = async () => decoder.onWasmLoaded((await createDecoderModule({ wasmBinary })) as DecoderModule);

beforeEach(() => {
  vi.stubGlobal("self", { location: { href: "" } }); // the loader looks for a worker's place
  posted = [];
  decoder = new Decoder((message) => posted.push(message));
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The first packets of a clip. */
function packets(clip: keyof typeof pictures, count: number): Uint8Array[] {
  const stream = readFileSync(`src/sample/clips/${clip}`);
  let end = 0;
  return pictures[clip].slice(0, count).map(({ bytes }) => {
    end += bytes;
    return stream.subarray(end - bytes, end);
  });
}

/**
 * Reduces a slot's pictures to size and checksum, so that a mismatch prints a short line and not a
 * whole picture.
 */
function frames(slot: number) {
  return posted
    .filter((message) => message.t === response.kVideoFrame)
    .filter(({ index }) => index === slot)
    .map(({ d, w, h }) => ({ w, h, md5: createHash("md5").update(d).digest("hex") }));
}

const expected = (clip: keyof typeof pictures, count: number) =>
  pictures[clip].slice(0, count).map(({ md5 }) => ({ w: 640, h: 360, md5 }));

test("what arrives before the module is ready is handled in order, each slot with a decoder of its own", async () => {
  decoder.onMessage(init);
  decoder.onMessage(open);
  const h265 = packets("road.h265", 3);
  // The two codecs take turns packet by packet, so a decoder shared between slots 0 and 3 would
  // get a mixed stream.
  for (const [index, d] of packets("road.h264", 3).entries()) {
    decoder.onMessage({ t: request.kFeedDataReq0, d, type: 98, ch: 0 });
    decoder.onMessage({ t: request.kFeedDataReq0, d: h265[index] as Uint8Array, type: 99, ch: 3 });
  }
  // Until the module is there, requests are only queued, and not even init is answered.
  expect(posted).toEqual([]);
  await load();
  expect(posted.slice(0, 2)).toEqual([
    { t: response.kInitDecoderRsp, e: 0 },
    { t: response.kOpenDecoderRsp, e: 0, v: { d: 0, p: 0, w: 0, h: 0 }, a: { f: 1, c: 1, r: 8000 } },
  ]);
  expect(frames(0)).toEqual(expected("road.h264", 3));
  expect(frames(3)).toEqual(expected("road.h265", 3));
});

// A 640 × 360 picture takes 345,600 bytes in 4:2:0, so the first spare fits and the second, of
// 1,382,400, does not. The second picture always needs fresh memory, because a spare serves one
// picture at most.
test.each([
  [640 * 360 * 1.5, [true, false]],
  [1280 * 720 * 1.5, [false, false]],
])(
  "two pictures in one packet both come back, the first in a spare of %i bytes if that fits",
  async (bytes, inSpare) => {
    const spare = new Uint8Array(bytes);
    await load();
    decoder.onMessage(init);
    decoder.onMessage(open);
    decoder.onMessage({ t: request.kFeedDataReq0, d: Buffer.concat(packets("road.h264", 2)), type: 98, ch: 0, spare });
    expect(frames(0)).toEqual(expected("road.h264", 2));
    // Compares identity, not content: `d` must be the very array that was handed in.
    expect(posted.filter((message) => message.t === response.kVideoFrame).map(({ d }) => d === spare)).toEqual(inSpare);
  },
);

/** Twelve pictures of 132 × 76 that move and fade. The sums are those of native ffmpeg's pictures. */
test.each([
  ["fade.h264", 98, "e98136e6f3e602dfe97bd95ee8fc4295"],
  ["fade.h265", 99, "faad704740463d07f46618fddd03da34"],
])("%s, with weights and B pictures, is exact after damaged copies of it in another slot", async (file, type, md5) => {
  const stream = readFileSync(`test/video/${file}`);
  await load();
  decoder.onMessage(init);
  decoder.onMessage(open);
  for (let round = 1; round <= 100; round++) {
    // Each round damages other bytes: round 1 changes those at 7, 708, 1409 and so on, round 100
    // those at 700, 1401 and so on. As `round` is never 0, the XOR changes every byte that it
    // meets.
    const d = Uint8Array.from(stream, (byte, index) => (index % 701 === round * 7 ? byte ^ round : byte));
    decoder.onMessage({ t: request.kFeedDataReq0, d, type, ch: 1 });
  }
  decoder.onMessage({ t: request.kFeedDataReq0, d: stream, type, ch: 0 });
  vi.useFakeTimers();
  // The interval must start under fake timers, or `runAllTimers` would not drive it. That call
  // returns because the decoder clears the interval at the end of the data.
  decoder.onMessage({ t: request.kStartDecodingReq, i: 5 });
  vi.runAllTimers();
  const sum = createHash("md5");
  for (const message of posted) if (message.t === response.kVideoFrame && message.index === 0) sum.update(message.d);
  expect(sum.digest("hex")).toBe(md5);
});

test("data that the feed buffer can't hold is dropped, and a new init makes room again", async () => {
  const [key] = packets("road.h264", 1) as [Uint8Array];
  const feed = () => decoder.onMessage({ t: request.kFeedDataReq0, d: key, type: 98, ch: 0 });
  await load();
  // Before any init the feed buffer has size 0, so this packet is dropped.
  feed();
  // One byte less than the packet needs, to test the limit itself.
  decoder.onMessage({ t: request.kInitDecoderReq, s: 0, c: key.length - 1 });
  decoder.onMessage(open);
  feed();
  expect(frames(0)).toEqual([]);
  // The heap has room for twelve such buffers, so each init must give back the one before.
  for (let round = 0; round < 20; round++) decoder.onMessage(init);
  decoder.onMessage(open);
  feed();
  expect(frames(0)).toEqual(expected("road.h264", 1));
  decoder.onMessage({ t: request.kUninitDecoderReq });
  // Uninit has released the buffer, so the count stays at the one picture from before.
  feed();
  expect(frames(0)).toHaveLength(1);
});

test("open without init answers with the failure alone", async () => {
  await load();
  decoder.onMessage(open);
  expect(posted).toEqual([{ t: response.kOpenDecoderRsp, e: -1 }]);
});

test("A-law sound comes back as 16-bit samples", async () => {
  await load();
  decoder.onMessage(init);
  decoder.onMessage(open);
  // A-law bytes are XORed with 0x55 and have the sign in the top bit. 0xd5 becomes 0x80, the
  // smallest positive step, 8; 0xaa becomes 0xff, the largest, 32256. The other two differ in the
  // sign alone.
  decoder.onMessage({ t: request.kFeedDataReq4, d: Uint8Array.of(0xd5, 0x55, 0xaa, 0x2a), type: 23 });
  const sound = posted.find((message) => message.t === response.kAudioFrame3);
  expect(sound).toMatchObject({ action: 4 });
  expect([...new Int16Array(sound?.d.buffer as ArrayBuffer)]).toEqual([8, -8, 32256, -32256]);
});

test("the decode step runs until the end of the data, and one timer replaces the other", async () => {
  await load();
  decoder.onMessage(init);
  decoder.onMessage(open);
  vi.useFakeTimers();
  // A pause without a running timer must do no harm.
  decoder.onMessage({ t: request.kPauseDecodingReq });
  decoder.onMessage({ t: request.kStartDecodingReq, i: 5 });
  decoder.onMessage({ t: request.kStartDecodingReq, i: 50 });
  // An interval of 5 ms that was still alive would have fired nine times by now, while the one of
  // 50 ms has yet to fire. The two messages are the answers to init and open.
  vi.advanceTimersByTime(49);
  expect(posted).toHaveLength(2);
  vi.advanceTimersByTime(500);
  // Exactly one event although the time would do for more steps: the end of the data also stops
  // the timer.
  expect(posted.slice(2)).toEqual([{ t: response.kDecodeFinishedEvt }]);
});

test("a request that the worker doesn't handle is logged with the time and answered with nothing", async () => {
  await load();
  // Months count from 0, so 8 is the 9 in the log line, whose numbers have no leading zeros.
  vi.useFakeTimers({ now: new Date(2026, 8, 5, 7, 3, 9, 45) });
  const log = vi.spyOn(console, "log");
  decoder.onMessage({ t: request.kFeedDataReq1 } as never);
  decoder.onMessage({ t: request.kCloseDecoderReq });
  expect(log.mock.calls).toEqual([["[2026-9-5 7:3:9:45][Decoder][ER] Unsupport messsage 40"]]);
  expect(posted).toEqual([]);
});
