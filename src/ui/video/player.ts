import { FrameRate } from "./frameRate.ts";
import { Logger } from "./logger.ts";
import { request, response, type VideoFrame, type WorkerRequest, type WorkerResponse } from "./messages.ts";
import { PCMPlayer } from "./pcm.ts";
import { WebGLPlayer } from "./webgl.ts";

/** Each worker holds a heap of 64 MiB. */
const MAX_DECODE_WORKERS = 4;

/** The most pictures that a slot draws between two frames of the screen: more would keep a slow phone from taking taps. */
const MAX_UNSHOWN = 2;

const success = { e: 0, m: "Success" };

/** How many pictures a slot drew since the screen's last frame, and the newest one that waits for its next. */
interface Unshown {
  count: number;
  waiting?: VideoFrame;
}

export type CanvasList = readonly (HTMLCanvasElement | null | undefined)[];

/**
 * Decodes and draws the video of a page. A slot is the place of a canvas in the page's list: packets of one slot go to
 * one worker and so stay in order.
 */
export class Player {
  private readonly logger = new Logger("Player");
  private readonly frameRate = new FrameRate();
  private readonly decodeWorkers: Worker[] = [];
  private readonly webglPlayers = new Map<number, WebGLPlayer>();
  private canvasList: CanvasList = [];
  private containMode = false;
  /** The most pictures drawn per second over all slots together; 0 is no cap. */
  private renderFpsCap = 0;
  private _lastRenderAt: number | undefined;
  private readonly unshown = new Map<number, Unshown>();
  /** Each slot's picture that its canvas shows. */
  private readonly shown = new Map<number, VideoFrame>();
  /** Each slot's last one that was replaced or skipped; its memory goes back to the worker with the next packet. */
  private readonly spent = new Map<number, VideoFrame>();
  /** The number of each slot's present stream: what the decoder still has of an earlier one is never drawn. */
  private readonly streams = new Map<number, number>();
  private pcmPlayer: PCMPlayer | undefined;
  private hasSounded = false;
  /** Hears of each decoded picture just before it is drawn. */
  onPicture?: (width: number, height: number) => void;
  /** Hears of each decoded picture, drawn or not. */
  onDecoded?: () => void;

  /** With a worker count, pictures keep their aspect ratio; without one, a single worker serves all slots. */
  playInit(canvasList: CanvasList, count = 0) {
    console.log("Initializing decoder.  canvasList--length-->", canvasList.length);
    this.canvasList = canvasList;
    this.containMode = count > 0;
    this.syncRenderers();
    this.ensureWorkers(count);
  }

  /** Binds other canvases; workers that stay keep their decoders. */
  updateCanvasList(canvasList: CanvasList, count = 0) {
    this.canvasList = canvasList;
    this.syncRenderers();
    if (count <= 0) return;
    this.containMode = true;
    this.ensureWorkers(count);
  }

  play(packet: Uint8Array, slot: number, type: number, cameAt?: number) {
    // A slot without a worker of its own shares the first, so that it doesn't stay dark.
    const worker = this.decodeWorkers[slot] ?? this.decodeWorkers[0];
    // Posting a part of a larger buffer would copy all of it.
    const d = packet.slice();
    const spare = this.spent.get(slot)?.d;
    this.spent.delete(slot);
    const stream = this.streams.get(slot);
    const message: WorkerRequest = { t: request.kFeedDataReq0, d, type, ch: slot, stream, cameAt, spare };
    worker?.postMessage(message, spare ? [d.buffer, spare.buffer] : [d.buffer]);
    return success;
  }

  playAudio(data: Uint8Array, type: number) {
    this.toFirst({ t: request.kFeedDataReq4, d: data, type });
    return success;
  }

  /** For the tap that turns the sound on: that may come much later, when browsers let none begin. */
  wakeSound() {
    this.pcmPlayer ??= new PCMPlayer();
    this.pcmPlayer.resume();
  }

  setContain(flag: boolean) {
    this.containMode = flag;
    for (const renderer of this.webglPlayers.values()) renderer.setContain(flag);
  }

  setRenderFpsCap(fps: number) {
    this.renderFpsCap = Math.max(0, fps);
    this._lastRenderAt = undefined;
    this.logger.logInfo(`Render fps cap set to ${this.renderFpsCap}`);
  }

  /** The drawing context of a slot that has shown a picture. */
  getCanvas(slot: number) {
    return this.webglPlayers.get(slot)?.getCanvas() ?? null;
  }

  /** Forgets the slot's pictures, as before its canvas is cleared. */
  discard(slot: number) {
    this.freeze(slot);
    this.shown.delete(slot);
    this.spent.delete(slot);
  }

  /** Keeps the picture that is shown: the slot's next packet begins another stream. */
  freeze(slot: number) {
    delete this.unshown.get(slot)?.waiting;
    this.streams.set(slot, (this.streams.get(slot) ?? 0) + 1);
  }

  startDecoding() {
    this.toFirst({ t: request.kStartDecodingReq, i: 5 });
  }

  pauseDecoding() {
    this.toFirst({ t: request.kPauseDecodingReq });
  }

  /** Live video has nothing to stop: the workers keep their decoders until `destroy`. */
  stop() {
    this.logger.logInfo("Stop.");
    return { e: -1, m: "Not playing" };
  }

  destroy() {
    this.stop();
    this.shrinkWorkers(0);
    this.canvasList = [];
    this.syncRenderers();
    this.pcmPlayer?.destroy();
    this.pcmPlayer = undefined;
    this.logger.logInfo("Player destroyed.");
  }

  private toFirst(message: WorkerRequest) {
    this.decodeWorkers[0]?.postMessage(message);
  }

  private ensureWorkers(count: number) {
    const wanted = count > 0 ? Math.min(count, MAX_DECODE_WORKERS) : 1;
    this.shrinkWorkers(wanted);
    try {
      while (this.decodeWorkers.length < wanted) this.decodeWorkers.push(this.startWorker());
    } catch (reason) {
      this.logger.logError(`No decode worker: ${reason}`);
    }
  }

  private shrinkWorkers(wanted: number) {
    for (const worker of this.decodeWorkers.splice(wanted)) {
      worker.onmessage = null;
      worker.terminate();
    }
  }

  /** A worker is initialised once: each time takes a feed buffer out of its fixed heap. */
  private startWorker(): Worker {
    const worker = new Worker(new URL("./decoder.worker.ts", import.meta.url), { type: "module" });
    worker.onmessage = (event: MessageEvent<WorkerResponse>) => this.onWorkerMessage(event.data);
    worker.postMessage({ t: request.kInitDecoderReq, s: 500_000, c: 5_000_000 } satisfies WorkerRequest);
    worker.postMessage({ t: request.kOpenDecoderReq } satisfies WorkerRequest);
    return worker;
  }

  /** Removes the renderers whose canvas is no longer the one at their slot. */
  private syncRenderers() {
    for (const [slot, renderer] of this.webglPlayers) {
      if (this.canvasList[slot] === renderer.canvas) continue;
      renderer.destroy();
      this.discard(slot);
      this.webglPlayers.delete(slot);
    }
  }

  private onWorkerMessage(message: WorkerResponse) {
    if (message.t === response.kVideoFrame) this.onVideoFrame(message);
    else if (message.t === response.kAudioFrame3) this.onAduioFrame4(message.d);
    else if (message.t === response.kDecodeFinishedEvt) this.pauseDecoding();
  }

  private onVideoFrame(picture: VideoFrame) {
    this.onDecoded?.();
    const renderer = this.webglPlayers.get(picture.index) ?? this.createRenderer(picture.index);
    if (!renderer) return;
    if (picture.stream !== this.streams.get(picture.index)) return this.skip(picture);
    if (this.renderFpsCap > 0) {
      // The phone's clock, since a recorder can freeze the pictures' own times.
      const now = Date.now();
      if (this._lastRenderAt !== undefined && now - this._lastRenderAt < 1000 / this.renderFpsCap) {
        this.skip(picture);
        return;
      }
      this._lastRenderAt = now;
    }
    this.draw(renderer, picture);
  }

  private draw(renderer: WebGLPlayer, picture: VideoFrame) {
    const { w, h, index } = picture;
    const unshown = this.unshown.get(index) ?? this.awaitScreen(index);
    if (unshown.count === MAX_UNSHOWN) {
      if (unshown.waiting) this.skip(unshown.waiting);
      unshown.waiting = picture;
      return;
    }
    unshown.count++;
    this.onPicture?.(w, h);
    const start = performance.now();
    this.render(renderer, picture);
    this._perfTick(performance.now() - start);
  }

  private render(renderer: WebGLPlayer, picture: VideoFrame) {
    const { d, w, h, index } = picture;
    renderer.renderFrame(d, w, h, w * h, (w / 2) * (h / 2));
    const former = this.shown.get(index);
    if (former && former !== picture) this.spent.set(index, former);
    this.shown.set(index, picture);
  }

  private skip(picture: VideoFrame) {
    this._perfTick();
    this.spent.set(picture.index, picture);
  }

  /** Counts a picture; one that was skipped has no drawing time. */
  private _perfTick(ms?: number) {
    this.frameRate.count(this.renderFpsCap, ms);
  }

  private awaitScreen(slot: number) {
    const unshown: Unshown = { count: 0 };
    this.unshown.set(slot, unshown);
    requestAnimationFrame(() => {
      this.unshown.delete(slot);
      const renderer = this.webglPlayers.get(slot);
      if (renderer && unshown.waiting) this.draw(renderer, unshown.waiting);
    });
    return unshown;
  }

  private createRenderer(slot: number): WebGLPlayer | undefined {
    const canvas = this.canvasList[slot];
    if (!canvas) return;
    const renderer = new WebGLPlayer(canvas, { contain: this.containMode }, (code) => {
      console.log("webgl--->", code);
      this.showAgain(slot);
    });
    this.webglPlayers.set(slot, renderer);
    return renderer;
  }

  /** A picture that stands still, as in a paused recording, comes back with its renderer, or in its canvas's new size. */
  private showAgain(slot: number) {
    const renderer = this.webglPlayers.get(slot);
    const picture = this.shown.get(slot);
    if (renderer && picture) this.render(renderer, picture);
  }

  private onAduioFrame4(bytes: Uint8Array) {
    const block = new Int16Array(bytes.buffer as ArrayBuffer);
    this.pcmPlayer ??= new PCMPlayer();
    if (this.hasSounded) this.pcmPlayer.feed(block);
    else this.pcmPlayer.play(block);
    this.hasSounded = true;
  }
}
