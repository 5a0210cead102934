// No application imports this.

import { H264 } from "../../../protocol/recorder/transfer.ts";
import { downloadRequest, downloadResponse, request } from "../../../ui/video/messages.ts";
import { PCMPlayer, type SoundBlock } from "../../../ui/video/pcm.ts";
import type { WebGLPlayer } from "../../../ui/video/webgl.ts";
import { clockText } from "../../kit/dates.ts";
import type { DownloaderRequest, DownloaderResponse } from "./downloader.ts";
import { LivePlayer, type Response, success } from "./livePlayer.ts";

export const decoderStateIdle = 0;
export const decoderStateInitializing = 1;
export const decoderStateReady = 2;
export const decoderStateFinished = 3;
export const playerStateIdle = 0;
export const playerStatePlaying = 1;
export const playerStatePausing = 2;

const maxVideoFrameQueueSize = 16;
const downloadSpeedByteRateCoef = 1.5;
const decodeInterval = 5;
const trackTimerInterval = 500;
const [videoWidth, videoHeight] = [352, 288];
const notPlaying = { e: -1, m: "Not playing" };

export class FileInfo {
  readonly url: string;
  size = 0;
  /**
   * The first byte that hasn't arrived yet. It moves on when a range comes, not when one is asked
   * for.
   */
  offset = 0;
  readonly chunkSize = 65536;

  constructor(url: string) {
    this.url = url;
  }
}

/** A decoded picture and its time in seconds. */
interface TimedFrame {
  d: Uint8Array;
  s: number;
}
type Timer = ReturnType<typeof setTimeout> | undefined;

export const formatTime = clockText;

/**
 * Plays live slots, and a file that is fetched range by range and shown by the clock of its sound. No operation starts
 * a file: whoever wants one sets `fileInfo`, `webglPlayer` and `playerState`, and fills `videoQueue`.
 */
export class Player extends LivePlayer {
  fileInfo: FileInfo | null = null;
  webglPlayer: WebGLPlayer | null = null;
  callback: ((report: { error: number; status: number; message?: string }) => void) | null = null;
  playerState = playerStateIdle;
  decoderState = decoderStateIdle;
  /** In ms. */
  duration = 0;
  pixFmt = 0;
  displaying = false;
  chunkInterval = 200;
  /**
   * Sound that comes during a pause; `resume` hands it to the sound player.
   */
  audioQueue: SoundBlock[] = [];
  videoQueue: TimedFrame[] = [];
  private decoding = false;
  /**
   * What the sound's clock showed when the decoder opened; the times of the pictures count from
   * there.
   */
  private audioTimeOffset = 0;
  private timeTrack: HTMLInputElement | null = null;
  private timeLabel: HTMLElement | null = null;
  private displayDuration = "00:00:00";
  private downloadWorker?: Worker;
  private videoRendererTimer: Timer;
  private downloadTimer: Timer;
  private trackTimer: Timer;

  /**
   * Has to run before the decoder reports that it is ready: without this worker, requests for
   * ranges are dropped without an error.
   */
  initDownloadWorker() {
    this.downloadWorker = new Worker(new URL("./downloader.worker.ts", import.meta.url), { type: "module" });
    this.downloadWorker.onmessage = ({ data }: MessageEvent<DownloaderResponse>) => {
      if (data.t === downloadResponse.kGetFileInfoRsp) this.onGetFileInfo(data.i);
      else this.onFileData(data.d, data.s, data.e);
    };
  }

  /**
   * The download goes on during a pause; only sound, decoding and the time display are halted.
   */
  pause() {
    if (this.playerState !== playerStatePlaying) return notPlaying;
    this.playerState = playerStatePausing;
    this.pcmPlayer?.pause();
    this.pauseDecoding();
    clearInterval(this.trackTimer);
    return success;
  }

  resume() {
    if (this.playerState !== playerStatePausing) return { e: -1, m: "Not pausing" };
    this.pcmPlayer?.resume();
    for (const block of this.audioQueue.splice(0)) this.pcmPlayer?.play(block);
    // A picture may still be waiting for its time from before the pause. Its timer is cleared, so
    // that two chains of pictures don't run side by side.
    clearTimeout(this.videoRendererTimer);
    this.playerState = playerStatePlaying;
    this.displayNextVideoFrame();
    this.startDecoding();
    this.trackTimer = setInterval(() => this.updateTrackTime(), trackTimerInterval);
    return success;
  }

  stop() {
    if (this.playerState === playerStateIdle) return notPlaying;
    // `clearTimeout` ends intervals too, as both kinds of timer share their numbers.
    for (const timer of [this.videoRendererTimer, this.downloadTimer, this.trackTimer]) clearTimeout(timer);
    // From here on nothing can be reported to the page, so a last report has to go out before
    // `stop`.
    this.fileInfo = this.webglPlayer = this.callback = null;
    this.duration = this.pixFmt = this.audioTimeOffset = 0;
    this.playerState = playerStateIdle;
    this.decoderState = decoderStateIdle;
    this.decoding = this.displaying = false;
    this.audioQueue = [];
    this.videoQueue = [];
    this.pcmPlayer?.destroy();
    this.pcmPlayer = null;
    this.logger.logInfo("Pcm player released.");
    this.post({ t: request.kCloseDecoderReq });
    this.post({ t: request.kUninitDecoderReq });
    return undefined;
  }

  fullscreen() {
    this.webglPlayer?.fullscreen();
  }

  getState() {
    return this.playerState;
  }

  setTrack(timeTrack: HTMLInputElement, timeLabel: HTMLElement) {
    this.timeTrack = timeTrack;
    this.timeLabel = timeLabel;
    timeTrack.onchange = () => this.logger.logInfo(`track ${timeTrack.value}`);
  }

  onAudioFrame(block: SoundBlock) {
    // Without a file playing or pausing, the sound is dropped.
    if (this.playerState === playerStatePlaying) this.pcmPlayer?.play(block);
    else if (this.playerState === playerStatePausing) this.audioQueue.push(block);
  }

  protected onInitDecoder({ e }: Response<"kInitDecoderRsp">) {
    // Live playing uses the same decoder but leaves the state idle, so its answers end here, as do
    // those that come after `stop`.
    if (this.playerState === playerStateIdle) return;
    if (e === 0) this.downloadOneChunk();
    else this.reportPlayError(e);
  }

  protected onOpenDecoder({ e, v }: Response<"kOpenDecoderRsp">) {
    if (this.playerState === playerStateIdle) return;
    if (e !== 0 || !v) return this.reportPlayError(e);
    this.onVideoParam(v);
    this.pcmPlayer?.destroy();
    this.pcmPlayer = new PCMPlayer(5000);
    // Read from the new sound player, after the old one is gone, so that the pictures are timed by
    // the clock that will play.
    this.audioTimeOffset = this.pcmPlayer.getTimestamp();
    this.decoderState = decoderStateReady;
    this.startDecoding();
  }

  /**
   * The pictures in the queue are still to be shown. The last of them ends the playing, in
   * `renderVideoFrame`.
   */
  protected onDecodeFinished() {
    this.pauseDecoding();
    this.decoderState = decoderStateFinished;
  }

  private reportPlayError(error = 0, status = 0, message?: string) {
    this.callback?.({ error, status, message });
  }

  private onGetFileInfo({ sz, st }: { sz: number; st: number }) {
    if (this.playerState === playerStateIdle || !this.fileInfo) return;
    this.logger.logInfo(`Got file size rsp: ${st} size: ${sz}.`);
    // A range that failed is answered in the same form as the size, so its status, such as 416, is
    // reported here too.
    if (st !== 200) return this.reportPlayError(-1, st);
    this.fileInfo.size = sz;
    this.logger.logInfo("Initializing decoder.");
    this.post({ t: request.kInitDecoderReq, s: sz, c: this.fileInfo.chunkSize });
  }

  private onVideoParam({ d, p }: { d: number; p: number }) {
    this.duration = d;
    this.pixFmt = p;
    if (this.timeTrack) {
      // The track counts in ms, like the duration; `formatTime` takes seconds.
      Object.assign(this.timeTrack, { min: 0, max: d, value: 0 });
      this.displayDuration = formatTime(d / 1000);
    }
    if (this.fileInfo && d > 0) {
      // Bytes per second, as the duration is in ms. 3,000,000 bytes over 60,000 ms make 50,000,
      // and at 1.5 times that speed a range of 65,536 bytes is due every 874 ms. Without a
      // duration the interval stays as it was.
      const byteRate = (1000 * this.fileInfo.size) / d;
      this.chunkInterval = (1000 * this.fileInfo.chunkSize) / (downloadSpeedByteRateCoef * byteRate);
    }
    clearInterval(this.downloadTimer);
    this.downloadTimer = setInterval(() => this.downloadOneChunk(), this.chunkInterval);
  }

  /**
   * Asks for the range at `offset`, which is the same one again until its bytes have come.
   */
  private downloadOneChunk() {
    if (!this.fileInfo) return;
    const { url: u, offset: s, size, chunkSize } = this.fileInfo;
    if (s >= size) {
      this.logger.logError("Reach file end.");
      return clearInterval(this.downloadTimer);
    }
    // The last byte belongs to the range: a file of 65,537 bytes ends with the range from 65536 to
    // 65536.
    const e = Math.min(s + chunkSize, size) - 1;
    this.downloadWorker?.postMessage({ t: downloadRequest.kDownloadFileReq, u, s, e } satisfies DownloaderRequest);
  }

  private onFileData(d: Uint8Array<ArrayBuffer>, start: number, end: number) {
    // A range that is slower than the timer was asked for twice.
    if (this.playerState === playerStateIdle || start !== this.fileInfo?.offset) return;
    // Both ends count, so the range from 0 to 65535 moves the offset to 65536.
    this.fileInfo.offset += end - start + 1;
    // The buffer moves to the worker, so `d` can't be read after this. The decoder gets its first
    // bytes before it is told to open.
    this.post({ t: request.kFeedDataReq0, d, type: H264, ch: 0 }, [d.buffer]);
    if (this.decoderState === decoderStateIdle) this.onFileDataUnderDecoderIdle();
    else if (this.decoderState === decoderStateInitializing) this.downloadOneChunk();
  }

  /**
   * Shows one picture and, through `renderVideoFrame`, calls itself for the next. An empty queue
   * ends this chain, and in this class `resume` is what begins it.
   */
  private displayNextVideoFrame() {
    this.videoRendererTimer = setTimeout(() => {
      if (this.playerState !== playerStatePlaying) return;
      const frame = this.videoQueue.shift();
      this.displaying = frame !== undefined;
      if (!frame) return;
      // With fewer than 8 pictures left, a decoder that isn't working is started again.
      if (this.videoQueue.length < maxVideoFrameQueueSize / 2 && !this.decoding) this.startDecoding();
      this.displayVideoFrame(frame);
    });
  }

  private displayVideoFrame(frame: TimedFrame) {
    const audioClock = (this.pcmPlayer?.getTimestamp() ?? 0) - this.audioTimeOffset;
    const delay = frame.s - audioClock;
    // While the sound's clock hasn't moved there is nothing to wait for, and a late picture is
    // shown at once, not skipped. One for second 3 with the clock at 2.5 waits 500 ms.
    if (audioClock <= 0 || delay <= 0) this.renderVideoFrame(frame);
    else this.videoRendererTimer = setTimeout(() => this.renderVideoFrame(frame), delay * 1000);
  }

  private renderVideoFrame({ d }: TimedFrame) {
    const yLength = videoWidth * videoHeight;
    // Each of the two colour planes has a quarter of the brightness values: 25,344 to 101,376.
    const uvLength = yLength / 4;
    this.webglPlayer?.renderFrame(d, videoWidth, videoHeight, yLength, uvLength);
    if (this.videoQueue.length > 0) return this.displayNextVideoFrame();
    this.displaying = false;
    if (this.decoderState !== decoderStateFinished) return;
    // The report goes first, because `stop` forgets the callback.
    this.reportPlayError(1, 0, "Finished");
    this.stop();
  }

  private updateTrackTime() {
    if (this.playerState !== playerStatePlaying || !this.pcmPlayer) return;
    const clock = this.pcmPlayer.getTimestamp();
    // The sound's clock runs in seconds, the track in ms.
    if (this.timeTrack) this.timeTrack.value = String(1000 * clock);
    if (this.timeLabel) this.timeLabel.textContent = `${formatTime(clock)}/${this.displayDuration}`;
  }

  private startDecoding() {
    this.post({ t: request.kStartDecodingReq, i: decodeInterval });
    // Keeps `displayNextVideoFrame` from asking again for each picture of a short queue.
    this.decoding = true;
  }

  private pauseDecoding() {
    this.post({ t: request.kPauseDecodingReq });
    this.decoding = false;
  }
}
