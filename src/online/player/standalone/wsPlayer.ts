// No application imports this.

import { createFile, MP4BoxBuffer } from "mp4box";
import { concat } from "../../../protocol/bytes.ts";

/** In seconds: how far the position may lag, and how much may be buffered on either side of it. */
const MAX_LAG = 3;
const MAX_BUFFERED = 10;

/** Plays live fragmented MP4 from a WebSocket in a video element, near the live edge. The page starts the element. */
export class wsPlayer {
  readonly videoId: string;
  readonly wsUrl: string;
  ws?: WebSocket;
  /** Not yet appended, oldest first. */
  frameQueue: ArrayBuffer[] = [];

  constructor(videoId: string, wsUrl: string) {
    this.videoId = videoId;
    this.wsUrl = wsUrl;
  }

  open() {
    this.close();
    this.frameQueue = [];
    const ws = new WebSocket(this.wsUrl);
    this.ws = ws;
    ws.binaryType = "arraybuffer";
    let isFirst = true;
    let sourceBuffer: SourceBuffer | undefined;

    ws.addEventListener("message", ({ data }: MessageEvent<ArrayBuffer>) => {
      if (ws !== this.ws) return;
      if (isFirst) {
        const type = readType(data);
        if (!type) {
          console.error("The stream doesn't begin with an MP4 initialisation segment.");
          return this.close();
        }
        isFirst = false;
        this.attach(type, (added) => {
          sourceBuffer = added;
        });
      }
      this.frameQueue.push(data);
      if (!sourceBuffer || sourceBuffer.updating) return;
      try {
        const parts = this.frameQueue.splice(0).map((part) => new Uint8Array(part));
        sourceBuffer.appendBuffer(concat(parts) as Uint8Array<ArrayBuffer>);
      } catch {
        // The stream goes on with the next fragment.
      }
    });
  }

  close() {
    this.ws?.close();
  }

  private attach(type: string, opened: (buffer: SourceBuffer) => void) {
    const video = document.getElementById(this.videoId) as HTMLVideoElement;
    const source = new MediaSource();
    const address = URL.createObjectURL(source);
    video.src = address;
    const addBuffer = () => {
      URL.revokeObjectURL(address);
      const buffer = source.addSourceBuffer(type);
      let previous = 0;
      buffer.addEventListener("updateend", () => {
        const position = video.currentTime;
        keepUp(video, buffer, position, position !== previous);
        previous = position;
      });
      opened(buffer);
    };
    source.addEventListener("sourceopen", addBuffer, { once: true });
  }
}

function readType(segment: ArrayBuffer): string | undefined {
  let type: string | undefined;
  const file = createFile();
  file.onReady = ({ tracks }) => {
    type = `video/mp4; codecs="${tracks.map(({ codec }) => codec).join(", ")}"`;
  };
  file.appendBuffer(MP4BoxBuffer.fromArrayBuffer(segment, 0));
  return type;
}

/** Moves the position into the newest range and near its end, and drops what is old. */
function keepUp(video: HTMLVideoElement, buffer: SourceBuffer, position: number, hasMoved: boolean) {
  const { buffered } = video;
  if (buffered.length === 0) return;
  const last = buffered.length - 1;
  const start = buffered.start(last);
  const end = buffered.end(last);
  if (position < start || position > end) video.currentTime = start;
  if (hasMoved && end - position > MAX_LAG) video.currentTime = end;

  // One removal at a time: its end leads here again.
  if (buffer.updating) return;
  if (last > 0) buffer.remove(buffered.start(0), buffered.end(0));
  else if (position - start > MAX_BUFFERED) buffer.remove(0, position - MAX_LAG);
  else if (end - position > MAX_BUFFERED) buffer.remove(0, end - MAX_LAG);
}
