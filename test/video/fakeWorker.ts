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
    const packets = this.received.filter((message) => message.t === request.kFeedDataReq0 && message.ch === index);
    const stream = Reflect.get(packets.at(-1 - before) ?? {}, "stream");
    this.onmessage?.({ data: { t: response.kVideoFrame, s: 0, d, w: 2, h: 2, index, stream } });
  }
}
