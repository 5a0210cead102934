import { request, response, type WorkerRequest } from "../../src/ui/video/messages.ts";

/** A decode worker that only notes what it is told, for tests. */
export class FakeWorker {
  static readonly workers: FakeWorker[] = [];
  onmessage: ((event: { data: unknown }) => void) | null = null;
  terminated = false;
  readonly received: WorkerRequest[] = [];
  constructor() {
    FakeWorker.workers.push(this);
  }
  postMessage(message: WorkerRequest) {
    this.received.push(message);
  }
  terminate() {
    this.terminated = true;
  }
  /** Decodes a picture for a slot, of its newest packet or of one so many packets before. */
  picture(index: number, d = new Uint8Array(6), before = 0) {
    const streams = this.received.flatMap((m) => (m.t === request.kFeedDataReq0 && m.ch === index ? [m.stream] : []));
    const stream = streams.at(-1 - before);
    this.onmessage?.({ data: { t: response.kVideoFrame, s: 0, d, w: 2, h: 2, index, stream } });
  }
}
