// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FakeWorker } from "../../../../test/video/fakeWorker.ts";
import { downloadRequest, request, response } from "../../../ui/video/messages.ts";
import { PCMPlayer } from "../../../ui/video/pcm.ts";
import { WebGLPlayer } from "../../../ui/video/webgl.ts";
import { type DownloaderRequest, download } from "./downloader.ts";
import { FileInfo, formatTime, Player, playerStatePlaying } from "./player.ts";
import { Queue } from "./queue.ts";

vi.mock("../../../ui/video/pcm.ts");
vi.mock("../../../ui/video/webgl.ts");
const canvas = () => document.createElement("canvas");
const { workers } = FakeWorker;
/**
 * Speaks as one of the workers: 0 is the decoder, which the constructor starts, 1 the downloader,
 * which `initDownloadWorker` adds.
 */
const tell = (worker: number, data: object) => workers[worker]?.onmessage?.({ data });

beforeEach(() => {
  vi.useFakeTimers();
  // `workers` refers to the array of `FakeWorker` itself, so it is emptied in place and not
  // replaced.
  workers.length = 0;
  vi.stubGlobal("Worker", FakeWorker);
});
afterEach(() => {
  vi.resetAllMocks();
  vi.unstubAllGlobals();
});

test("live pictures go to the page's canvases, each with one renderer; the first sound is heard once", () => {
  const player = new Player();
  player.playInit();
  player.onFileDataUnderDecoderIdle();
  expect(player.play(Uint8Array.of(1), 1, 98)).toEqual({ e: 0, m: "Success" });
  expect(workers[0]?.received).toMatchObject([{ t: 0, c: 5_000_000 }, { t: 2 }, { t: 4, ch: 1, type: 98 }]);

  // There is no canvas list yet, so this picture is dropped and makes no renderer.
  workers[0]?.picture(0);
  vi.stubGlobal("canvasList", [canvas(), canvas()]);
  // Slot 2 has no canvas in a list of two. The two pictures for slot 0 share one renderer.
  for (const slot of [0, 2, 0]) workers[0]?.picture(slot);
  expect(WebGLPlayer).toHaveBeenCalledTimes(1);
  expect(WebGLPlayer.prototype.renderFrame).toHaveBeenCalledTimes(2);

  // The two bytes make one 16-bit sample, the low byte first: 1, 0 becomes 1.
  for (const sample of [1, 2]) tell(0, { t: response.kAudioFrame3, d: Uint8Array.of(sample, 0) });
  expect(vi.mocked(PCMPlayer.prototype.play).mock.calls).toEqual([[Int16Array.of(1)]]);
  expect(vi.mocked(PCMPlayer.prototype.feed).mock.calls).toEqual([[Int16Array.of(2)]]);
  // Live playing leaves `playerState` idle, so the operations for files refuse.
  expect([player.pause().m, player.resume().m, player.stop()?.m]).toEqual([
    "Not playing",
    "Not pausing",
    "Not playing",
  ]);
});

test("a file is fetched faster than it plays, and shown by the clock of its sound until it ends", async () => {
  // The request for the size names a method, the one for a range doesn't.
  vi.stubGlobal("fetch", async (_: string, { method }: RequestInit) =>
    method ? new Response(null, { headers: { "Content-Length": "100000" } }) : new Response("x", { status: 206 }),
  );
  const clock = vi.mocked(PCMPlayer.prototype.getTimestamp).mockReturnValue(0);
  const callback = vi.fn();
  const label = document.createElement("p");
  const player = Object.assign(new Player(), {
    callback,
    fileInfo: new FileInfo("/f"),
    playerState: playerStatePlaying,
  });
  player.webglPlayer = new WebGLPlayer(canvas(), {}, () => {});
  player.setTrack(document.createElement("input"), label);
  player.initDownloadWorker();
  const ranges = workers[1]?.received as unknown as DownloaderRequest[];

  // Each answer sets off the next step: the size starts the decoder, the ready decoder asks for
  // the first range, its bytes open the decoder, and the opened decoder starts the timer for the
  // other ranges.
  tell(1, await download({ t: downloadRequest.kGetFileInfoReq, u: "/f" }));
  tell(0, { t: response.kInitDecoderRsp, e: 0 });
  tell(1, await download(ranges[0] as DownloaderRequest));
  tell(0, { t: response.kOpenDecoderRsp, e: 0, v: { d: 1000, p: 0 } });
  // 100,000 bytes play in one second, so 150,000 are to be fetched in one: 65,536 of them take
  // 436.9 ms.
  expect(player.chunkInterval).toBeCloseTo(436.9, 1);
  vi.advanceTimersByTime(437);
  expect(ranges).toMatchObject([
    { s: 0, e: 65535 },
    { s: 65536, e: 99999 },
  ]);

  // With the sound at 2 s, the picture of second 1 is overdue and shown at once, while that of
  // second 3 waits for a second.
  player.videoQueue = [1, 3].map((s) => ({ d: new Uint8Array(), s }));
  clock.mockReturnValue(2);
  expect([player.pause().e, player.resume().e]).toEqual([0, 0]);
  // The decoder is done, but a picture is still queued, so the end must not be reported yet.
  tell(0, { t: response.kDecodeFinishedEvt });
  vi.advanceTimersByTime(900);
  expect(WebGLPlayer.prototype.renderFrame).toHaveBeenCalledTimes(1);
  expect(label.textContent).toBe("00:00:02/00:00:01");
  vi.advanceTimersByTime(200);
  expect(callback.mock.calls).toEqual([[{ error: 1, status: 0, message: "Finished" }]]);
  // The end stops the player by itself: the decoder is released and no timer is left.
  expect([workers[0]?.received.at(-1), vi.getTimerCount()]).toEqual([{ t: request.kUninitDecoderReq }, 0]);
});

test("times drop their fraction, and hours have no limit", () => {
  expect([59.9, 3725.4, 360_000].map(formatTime)).toEqual(["00:00:59", "01:02:05", "100:00:00"]);
});

test("a full queue drops its oldest", () => {
  const queue = new Queue<string>(2);
  // `null` is refused. "c" pushes out "a", after which "b" is the oldest and the first that `pop`
  // gives.
  expect(["a", "b", null, "c"].map((element) => queue.push(element))).toEqual([true, true, false, true]);
  expect([[...queue.quere()], queue.pop(), queue.size()]).toEqual([["c", "b"], "b", 1]);
});
