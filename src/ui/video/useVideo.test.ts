// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createApp, h, nextTick, ref, useTemplateRef } from "vue";
import { FakeWorker } from "../../../test/video/fakeWorker.ts";
import { request } from "./messages.ts";
import { useVideo } from "./useVideo.ts";
import { WebGLPlayer } from "./webgl.ts";

const { workers } = FakeWorker;

beforeEach(() => {
  // The fake keeps its workers in this same array, so it is emptied rather than replaced.
  workers.length = 0;
  vi.stubGlobal("Worker", FakeWorker);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** A page with a canvas for each channel, and a decoder for each when `many` is set. */
function mount(many: boolean) {
  const channels = ref([1, 2]);
  let video!: ReturnType<typeof useVideo>;
  const app = createApp({
    setup() {
      const canvases = useTemplateRef<HTMLCanvasElement[]>("canvases");
      // The count is a getter and is read again at every `bind`, so a new channel also brings a
      // new worker.
      video = useVideo(canvases, () => (many ? channels.value.length : undefined));
      // The key ties a canvas to its channel, so a channel that stays keeps its element. With
      // `ref_for` the ref collects all canvases in an array.
      return () => channels.value.map((key) => h("canvas", { key, id: `c${key}`, ref: "canvases", ref_for: true }));
    },
  });
  app.mount(document.createElement("main"));
  return { app, channels, video };
}

test("canvases may come and go: the next packet finds them", async () => {
  const drawn = vi.spyOn(WebGLPlayer.prototype, "renderFrame");
  const shown = () => (drawn.mock.contexts as WebGLPlayer[]).map(({ canvas }) => canvas.id);
  const { app, channels, video } = mount(true);
  expect(workers).toHaveLength(2);
  channels.value = [1, 2, 3];
  // The canvases change only when Vue has updated the page; `feed` then compares the list and
  // rebinds by itself.
  await nextTick();
  video.feed(2, "0000000165", 98);
  expect(workers).toHaveLength(3);
  // `toEqual` passes over the fields that are undefined here: stream, arrival time and spare
  // picture.
  expect(workers[2]?.received.at(-1)).toEqual({
    t: request.kFeedDataReq0,
    d: Uint8Array.of(0, 0, 0, 1, 0x65),
    type: 98,
    ch: 2,
  });
  workers[2]?.picture(2);
  // One channel is left, so canvas c4 takes slot 0 and one worker remains. The picture for slot 1
  // finds no canvas and is not drawn.
  channels.value = [4];
  await nextTick();
  video.feed(0, Uint8Array.of(0), 99);
  workers[0]?.picture(0);
  workers[0]?.picture(1);
  expect(shown()).toEqual(["c3", "c4"]);
  app.unmount();
});

test("the page that comes next takes over, and everything ends with its page", () => {
  const first = mount(false);
  const second = mount(true);
  // The second page has already destroyed the first one's player. A late packet or unmount of the
  // first must neither start a worker nor touch the second's two.
  first.video.feed(0, "00", 98);
  first.app.unmount();
  expect(workers.map(({ terminated }) => terminated)).toEqual([true, false, false]);
  second.app.unmount();
  // After the unmount no player is current, so `bind` returns early and no fourth worker appears.
  second.video.feed(0, "00", 98);
  expect(workers.map(({ terminated }) => terminated)).toEqual([true, true, true]);
});

test("a page without workers still works, without pictures", () => {
  // Starting a worker fails now; `ensureWorkers` catches that and leaves the list empty. There is
  // nothing to compare: the test fails if any of these calls throws.
  vi.unstubAllGlobals();
  const { app, video } = mount(true);
  video.feed(0, "00", 98);
  video.clear(0);
  video.contain(false);
  video.cap(0);
  app.unmount();
});

test("of a media socket's messages, video goes to the first slot and sound loses its header", () => {
  const { app, video } = mount(false);
  // Skips the messages that set the decoder up.
  const before = workers[0]?.received.length;
  // -1 ends the stream and 7 is neither video nor sound, so both send nothing. Of the five bytes
  // with 6, the header takes four and one is left.
  for (const nType of [-1, 99, 7, 6]) video.websocketMessage({ nType, StreamData: "0001020304" });
  expect(workers[0]?.received.slice(before)).toEqual([
    { t: request.kFeedDataReq0, d: Uint8Array.of(0, 1, 2, 3, 4), type: 99, ch: 0 },
    { t: request.kFeedDataReq4, d: Uint8Array.of(4), type: 23 },
  ]);
  app.unmount();
});
