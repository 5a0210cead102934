// No application imports this.

import decoderUrl from "../../../ui/video/decoder.worker.ts?worker&url";
import { Logger } from "../../../ui/video/logger.ts";
import {
  request,
  response,
  type VideoFrame,
  type WorkerRequest,
  type WorkerResponse,
} from "../../../ui/video/messages.ts";
import { PCMPlayer } from "../../../ui/video/pcm.ts";
import type { CanvasList } from "../../../ui/video/player.ts";
import { WebGLPlayer } from "../../../ui/video/webgl.ts";

export const success = { e: 0, m: "Success" };

/**
 * Picks the one message with this code out of all that the worker sends, so that a handler gets
 * its exact fields.
 */
export type Response<Code extends keyof typeof response> = Extract<WorkerResponse, { t: (typeof response)[Code] }>;

/** The live half of `Player`: one worker decodes all slots, whose canvases the page keeps in the global `canvasList`. */
export abstract class LivePlayer {
  pcmPlayer: PCMPlayer | null = null;
  /** The renderer that was made last. */
  webglPlayerVideo: WebGLPlayer | null = null;
  protected readonly logger = new Logger("Player");
  /**
   * A slot gets its renderer with the first picture that finds a canvas, and keeps it.
   */
  private readonly webglPlayers = new Map<number, WebGLPlayer>();
  /**
   * The worker is made while the object is still being built, before the fields of a subclass are
   * set. Its messages arrive as later tasks, so the handlers find those fields ready.
   */
  private readonly decodeWorker = this.initDecodeWorker();

  playInit(_canvasList?: CanvasList) {
    // Live streams have no size, so fixed numbers stand where `Player` sends a file's size and
    // chunk size.
    this.post({ t: request.kInitDecoderReq, s: 500_000, c: 5_000_000 });
  }

  /** Opens the decoder. */
  onFileDataUnderDecoderIdle() {
    this.post({ t: request.kOpenDecoderReq });
  }

  play(d: Uint8Array, ch: number, type: number) {
    this.post({ t: request.kFeedDataReq0, d, type, ch });
    return success;
  }

  playAudio(d: Uint8Array, type: number) {
    this.post({ t: request.kFeedDataReq4, d, type });
    return success;
  }

  playAudioSocket(ids: number, _callback: unknown, action: number, json: unknown) {
    // `ids` travels in the place of `type`, and eight zero bytes stand for the sound data.
    this.post({ t: request.kFeedDataReq4, d: new Uint8Array(8), type: ids, action, json });
    return success;
  }

  /** The drawing context of a slot that has shown a picture. */
  getCanvas(slot: number) {
    return this.webglPlayers.get(slot)?.getCanvas() ?? null;
  }

  protected abstract onInitDecoder(message: Response<"kInitDecoderRsp">): void;
  protected abstract onOpenDecoder(message: Response<"kOpenDecoderRsp">): void;
  protected abstract onDecodeFinished(): void;

  /**
   * Buffers named in `transfer` move to the worker, and the caller can't read them afterwards.
   */
  protected post(message: WorkerRequest, transfer: Transferable[] = []) {
    this.decodeWorker.postMessage(message, transfer);
  }

  private initDecodeWorker() {
    // The random number gives each worker an address of its own, so the script isn't taken from a
    // cache entry of an earlier one.
    const address = `${decoderUrl}${decoderUrl.includes("?") ? "&" : "?"}r=${Math.floor(Math.random() * 1e9)}`;
    const worker = new Worker(address, { type: "module" });
    worker.onmessage = ({ data }: MessageEvent<WorkerResponse>) => {
      if (data.t === response.kInitDecoderRsp) this.onInitDecoder(data);
      else if (data.t === response.kOpenDecoderRsp) this.onOpenDecoder(data);
      else if (data.t === response.kVideoFrame) this.onVideoFrame(data);
      else if (data.t === response.kAudioFrame3) this.onAduioFrame4(data.d);
      else if (data.t === response.kDecodeFinishedEvt) this.onDecodeFinished();
      else console.error("initDecodeWorker default", (data as { t: unknown }).t);
    };
    return worker;
  }

  private onVideoFrame({ d, w, h, index }: VideoFrame) {
    // Looked up for each picture, so the page may set the list after the worker has started. Until
    // a slot has a canvas, its pictures are dropped.
    const canvas = (globalThis as { canvasList?: CanvasList }).canvasList?.[index];
    if (canvas && !this.webglPlayers.has(index)) {
      this.webglPlayerVideo = new WebGLPlayer(canvas, {}, (error) => console.log("webgl--->", error));
      this.webglPlayers.set(index, this.webglPlayerVideo);
    }
    // The last two numbers are the lengths of the brightness plane and of one colour plane: 640 by
    // 360 gives 230,400 and 57,600.
    this.webglPlayers.get(index)?.renderFrame(d, w, h, w * h, (w / 2) * (h / 2));
  }

  private onAduioFrame4(bytes: Uint8Array) {
    // The samples are read from the whole buffer, not just from the part that `bytes` shows, so
    // the sound must fill its buffer, with an even number of bytes.
    const block = new Int16Array(bytes.buffer as ArrayBuffer);
    // The first block makes the sound player and goes to `play`, later ones go to `feed`. A sound
    // player that the opening of a file has made is used as it is.
    if (this.pcmPlayer) return this.pcmPlayer.feed(block);
    this.pcmPlayer = new PCMPlayer();
    this.pcmPlayer.play(block);
  }
}
