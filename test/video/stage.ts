import { md5 } from "@noble/hashes/legacy.js";
import { createApp, h, useTemplateRef } from "vue";
import { bytesToHex } from "../../src/protocol/recorder/hex.ts";
import { response, type VideoFrame, type WorkerResponse } from "../../src/ui/video/messages.ts";
import { useVideo } from "../../src/ui/video/useVideo.ts";
import { WebGLPlayer } from "../../src/ui/video/webgl.ts";

/** Sees each picture on its way from a worker to the player. */
let watch: (frame: VideoFrame) => void = () => {};

globalThis.Worker = class extends Worker {
  constructor(...options: ConstructorParameters<typeof Worker>) {
    super(...options);
    this.addEventListener("message", ({ data }: MessageEvent<WorkerResponse>) => {
      if (data.t === response.kVideoFrame) watch(data);
    });
  }
};

/** A page that does nothing but show video on its canvases. */
function open(slots: number, size: { width: number; height: number }, workers?: number) {
  let video!: ReturnType<typeof useVideo>;
  const app = createApp({
    setup() {
      const canvases = useTemplateRef<HTMLCanvasElement[]>("canvases");
      video = useVideo(canvases, workers);
      return () =>
        Array.from({ length: slots }, (_, key) => h("canvas", { key, ref: "canvases", ref_for: true, ...size }));
    },
  });
  const root = document.body.appendChild(document.createElement("main"));
  app.mount(root);
  return {
    video,
    canvases: [...root.querySelectorAll("canvas")],
    close() {
      app.unmount();
      root.remove();
    },
  };
}

/** Resolves with the first result that `take` gives for a picture, once that picture is drawn. */
function whenPicture<T>(take: (frame: VideoFrame) => T | undefined): Promise<T> {
  return new Promise((resolve) => {
    watch = (frame) => {
      const result = take(frame);
      if (result !== undefined) setTimeout(() => resolve(result));
    };
  });
}

const checksum = (frame: VideoFrame) => bytesToHex(md5(frame.d));

/** Enough to tell two pictures of a clip apart, in a fraction of the time. */
function quickSum({ d }: VideoFrame): number {
  let sum = 0;
  for (const value of new Uint32Array(d.buffer)) sum = (Math.imul(sum, 31) + value) | 0;
  return sum;
}

function readPixel(gl: WebGLRenderingContext, x: number, y: number): Uint8Array {
  const pixel = new Uint8Array(4);
  gl.readPixels(x, y, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  return pixel;
}

/** At full speed each decoder has this many packets before it, so that it never waits for the page. */
const AHEAD = 8;

/**
 * Plays a stream in some slots, with `pace` pictures a second or as fast as they come back: pictures per second of the
 * slowest slot.
 */
async function play(type: number, packets: string[], slots: number, pace = 0): Promise<number> {
  const { video, close } = open(slots, { width: 390, height: 220 }, slots);
  // At full speed the drawing would take the decoders' time, where no graphics chip does it.
  video.cap(pace ? 0 : 5);
  const counts = Array<number>(slots).fill(0);
  let began = 0;
  const ended = whenPicture(({ index }) => {
    began ||= performance.now();
    const count = counts[index] ?? 0;
    const next = packets[count + AHEAD];
    if (!pace && next) video.feed(index, next, type);
    counts[index] = count + 1;
    return Math.min(...counts) === packets.length ? performance.now() : undefined;
  });
  const start = performance.now();
  for (const [place, packet] of (pace ? packets : packets.slice(0, AHEAD)).entries()) {
    const wait = pace && start + (place * 1000) / pace - performance.now();
    if (wait > 0) await new Promise((resolve) => setTimeout(resolve, wait));
    for (let slot = 0; slot < slots; slot++) video.feed(slot, packet, type);
  }
  const seconds = ((await ended) - began) / 1000;
  close();
  return Math.round(packets.length / seconds);
}

/** Milliseconds from each tap until its answer was painted. */
const taps: number[] = [];
addEventListener("pointerdown", ({ timeStamp }) => {
  document.body.style.background = document.body.style.background ? "" : "silver";
  requestAnimationFrame(() => setTimeout(() => taps.push(performance.now() - timeStamp)));
});

export const stage = { play, taps, open, whenPicture, checksum, quickSum, readPixel, WebGLPlayer };
Object.assign(globalThis, { stage });
