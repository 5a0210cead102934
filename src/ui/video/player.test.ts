/*
 * Drives a Player against fake workers and checks which worker gets which packet, which pictures
 * reach a renderer, and when sound starts. Requests are read back from each fake worker's
 * `received` list; answers are pushed in by hand through `picture` or `onmessage`, so a test
 * decides when a decoder answers. Drawing is observed by spying on the WebGLPlayer prototype, and
 * time by fake timers. Both the worker list and the stubbed globals are shared state, so they are
 * reset around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FakeWorker } from "../../../test/video/fakeWorker.ts";
import { request, response } from "./messages.ts";
import { Player } from "./player.ts";
import { WebGLPlayer } from "./webgl.ts";

const { workers } = FakeWorker;
let player: Player;
const alive = () => workers.map(({ terminated }) => !terminated);
/**
 * There is no graphics context behind these canvases: what counts is that `renderFrame` is called
 * and on which canvas, not what it paints.
 */
const canvases = (count: number) =>
  Array.from({ length: count }, () => ({ getContext: () => null }) as unknown as HTMLCanvasElement);

beforeEach(() => {
  // Emptied in place, because this constant and FakeWorker hold the same array.
  workers.length = 0;
  vi.stubGlobal("Worker", FakeWorker);
  // One frame of the screen lasts 16 ms here, which the tests below rely on when they advance the
  // clock.
  vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run, 16));
  player = new Player();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// Zero and undefined both mean the single shared worker; 9 is cut to the limit of 4.
test.each([
  [undefined, 1],
  [0, 1],
  [2, 2],
  [9, 4],
])("a worker count of %s starts %i workers, each initialised and opened once", (count, expected) => {
  player.playInit(canvases(4), count);
  expect(workers.map(({ received }) => received.map(({ t }) => t))).toEqual(
    Array(expected).fill([request.kInitDecoderReq, request.kOpenDecoderReq]),
  );
});

test("rebinding ends the last workers and starts new ones; slots without one share the first", () => {
  // The slots whose packets each worker has received, in order, including workers that have ended.
  const fed = () =>
    workers.map(({ received }) => received.flatMap((m) => (m.t === request.kFeedDataReq0 ? [m.ch] : [])));
  const feedAll = () => [0, 1, 2, 3, 7].map((slot) => player.play(Uint8Array.of(slot), slot, 98));
  // No worker exists before `playInit`: the packet is dropped, and the result is still a success.
  expect(feedAll()[0]).toEqual({ e: 0, m: "Success" });
  player.playInit(canvases(4), 4);
  feedAll();
  // Slot 7 has no worker of its own, so its packet goes to the first one, behind that of slot 0.
  expect(fed()).toEqual([[0, 7], [1], [2], [3]]);
  player.updateCanvasList(canvases(2), 2);
  feedAll();
  // With two workers left, slots 2 and 3 fall back to the first as slot 7 does. The ended workers
  // keep their old records and get nothing new.
  expect(fed()).toEqual([[0, 7, 0, 2, 3, 7], [1, 1], [2], [3]]);
  player.updateCanvasList(canvases(4), 4);
  // The first two workers have survived both changes; the third and fourth ended, and two new ones
  // stand at the end of the list.
  expect(alive()).toEqual([true, true, false, false, true, true]);
});

test("a renderer stays while its canvas does, and goes with it", () => {
  const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
  const released = vi.spyOn(WebGLPlayer.prototype, "destroy");
  const canvasesOf = (spy: { mock: { contexts: unknown[] } }) =>
    (spy.mock.contexts as WebGLPlayer[]).map(({ canvas }) => canvas);
  const [a, b, c, d] = canvases(4) as [HTMLCanvasElement, HTMLCanvasElement, HTMLCanvasElement, HTMLCanvasElement];
  // The packet comes before the picture because dropping a renderer gives its slot a new stream
  // number, which reaches the worker only with a packet. Without it the picture would count as one
  // of the old stream.
  const show = () => {
    for (const slot of [0, 1, 2]) {
      player.play(Uint8Array.of(0), slot, 98);
      workers[0]?.picture(slot);
    }
  };
  player.playInit([a, b, c]);
  show();
  player.updateCanvasList([a, b, c]);
  expect(released).not.toHaveBeenCalled();
  player.updateCanvasList([a, d]);
  // Slot 0 keeps its canvas and so its renderer. Slot 1 has another canvas and slot 2 has none, so
  // both renderers go.
  expect(canvasesOf(released)).toEqual([b, c]);
  show();
  expect(canvasesOf(drawn)).toEqual([a, b, c, a, d]);
});

test("the cap is one clock for all slots", () => {
  vi.useFakeTimers();
  const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
  player.playInit(canvases(2));
  player.setRenderFpsCap(12);
  // At 12 pictures a second the gap is 83.3 ms. Pictures come every 10 ms, so those at 0, 90, 180
  // and so on to 990 are drawn: 12. A clock for each slot would let through 20.
  for (let ms = 0; ms < 1000; ms += 10) {
    workers[0]?.picture((ms / 10) % 2);
    vi.advanceTimersByTime(10);
  }
  expect(drawn).toHaveBeenCalledTimes(12);
  // A negative cap is raised to 0, which is no cap. Ten pictures 10 ms apart never put more than
  // two into one 16 ms frame, so all ten are drawn.
  player.setRenderFpsCap(-1);
  for (let count = 0; count < 10; count++) {
    workers[0]?.picture(0);
    vi.advanceTimersByTime(10);
  }
  expect(drawn).toHaveBeenCalledTimes(22);
});

test("a slot draws no faster than the screen shows, and then its newest picture unless that was discarded", () => {
  vi.useFakeTimers();
  const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
  player.playInit(canvases(2));
  for (let count = 0; count < 20; count++) workers[0]?.picture(count % 2);
  // No time has passed: each slot has drawn two of its ten pictures, and only its newest still
  // waits.
  expect(drawn).toHaveBeenCalledTimes(4);
  player.discard(1);
  vi.advanceTimersByTime(1000);
  // The waiting picture of slot 1 was discarded, so only that of slot 0 follows.
  expect(drawn).toHaveBeenCalledTimes(5);
});

test.each(["freeze", "discard"] as const)(
  "after %s what the decoder still has of the slot's stream is never drawn, and other slots go on",
  (end) => {
    vi.useFakeTimers();
    const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
    // Returns the number of pictures drawn so far. The 100 ms let the screen's frame pass, so a
    // waiting picture would be counted too.
    const show = (slot: number, packetsBefore = 0) => {
      workers[0]?.picture(slot, undefined, packetsBefore);
      vi.advanceTimersByTime(100);
      return drawn.mock.calls.length;
    };
    player.playInit(canvases(2));
    player.play(Uint8Array.of(0), 0, 98);
    for (let count = 0; count < 3; count++) workers[0]?.picture(0); // the last one waits for the screen
    player[end](0);
    // The old stream's picture leaves the count at 2, slot 1 raises it to 3, and slot 0 stays
    // silent until its next packet.
    expect([show(0), show(1), show(0)]).toEqual([2, 3, 3]);
    player.play(Uint8Array.of(0), 0, 98);
    // First a late picture of the packet before, from the old stream, then one of the new packet:
    // only the second is drawn.
    expect([show(0, 1), show(0)]).toEqual([3, 4]);
  },
);

test("a picture's memory goes back to the worker once, and not while the picture is on the screen or waits for it", () => {
  vi.useFakeTimers();
  player.playInit(canvases(2));
  // Sends a packet and tells the mark of the spare picture that went with it, or undefined when
  // there was none.
  const returned = (slot: number) => {
    player.play(Uint8Array.of(0), slot, 98);
    const message = workers[0]?.received.at(-1);
    return message?.t === request.kFeedDataReq0 && message.spare?.[0];
  };
  for (const mark of [1, 2, 3]) workers[0]?.picture(0, new Uint8Array(6).fill(mark));
  // Pictures 1 and 2 were drawn and 3 waits for the screen, so only 1 is free. It goes to its own
  // slot's worker once, and the next packet has nothing to give back.
  expect([1, 0, 0].map(returned)).toEqual([undefined, 1, undefined]);
  vi.advanceTimersByTime(16);
  // The frame has drawn picture 3, which frees 2.
  expect(returned(0)).toBe(2);
});

test("one line a second tells what was decoded and drawn", () => {
  vi.useFakeTimers();
  const warn = vi.spyOn(console, "warn");
  player.playInit(canvases(1));
  player.setRenderFpsCap(5);
  for (let ms = 0; ms <= 2000; ms += 40) {
    workers[0]?.picture(0);
    vi.advanceTimersByTime(40);
  }
  // The first line covers 0 to 1000 ms with both ends: 26 pictures, of which those at 0, 200 and
  // so on to 1000 are drawn, 6. The second covers 1040 to 2000 ms: 25 and 5.
  expect(warn.mock.calls).toEqual([
    ["[性能] 解码输出=26.0fps 渲染=6.0fps(上限5) 渲染均耗时=0.0ms 主线程渲染占用≈0% 主线程延迟=?"],
    ["[性能] 解码输出=25.0fps 渲染=5.0fps(上限5) 渲染均耗时=0.0ms 主线程渲染占用≈0% 主线程延迟=0ms"],
  ]);
});

test.each([
  ["that comes by itself", false],
  ["that a tap has asked for", true],
])("the first sound %s plays at once, later ones at the next flush, and each of them once", (_, isAsked) => {
  vi.useFakeTimers();
  const started: number[] = [];
  const close = vi.fn();
  const resume = vi.fn();
  vi.stubGlobal(
    "AudioContext",
    class {
      currentTime = 0;
      close = close;
      resume = resume;
      createBuffer = (_: number, length: number, rate: number) => ({ duration: length / rate, copyToChannel() {} });
      createBufferSource = () => ({ connect() {}, start: (at: number) => started.push(at) });
    },
  );
  player.playInit(canvases(1));
  if (isAsked) player.wakeSound();
  expect(resume).toHaveBeenCalledTimes(isAsked ? 1 : 0);
  // A player made by the tap has flushed twice by now with nothing in it, which must not count as
  // the first sound.
  vi.advanceTimersByTime(2500);
  player.playAudio(new Uint8Array(800), 23);
  expect(workers[0]?.received.at(-1)).toMatchObject({ t: request.kFeedDataReq4, type: 23 });
  // A decoded block of 1600 bytes is 800 samples of 16 bits, 0.1 seconds at 8000 samples a second.
  const sound = () =>
    workers[0]?.onmessage?.({ data: { t: response.kAudioFrame3, d: new Uint8Array(1600), action: 4 } });
  sound();
  expect(started).toEqual([0]);
  sound();
  sound();
  expect(started).toEqual([0]);
  vi.advanceTimersByTime(2000);
  // The stubbed clock stands at 0, so each block starts where the one before it ends.
  expect(started).toEqual([0, 0.1, 0.2]);
  player.destroy();
  expect(close).toHaveBeenCalledOnce();
  // The flush timer must end with the player, or it would go on for as long as the page lives.
  expect(vi.getTimerCount()).toBe(0);
});

test("after destroy nothing runs, and what a worker still sends is ignored", () => {
  const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
  player.playInit(canvases(2), 2);
  // `stop` only reports that nothing is playing; the workers live on until `destroy`.
  expect(player.stop()).toEqual({ e: -1, m: "Not playing" });
  expect(alive()).toEqual([true, true]);
  player.destroy();
  expect(alive()).toEqual([false, false]);
  workers[0]?.picture(0);
  expect(drawn).not.toHaveBeenCalled();
  expect(player.play(new Uint8Array(1), 0, 98)).toEqual({ e: 0, m: "Success" });
});
