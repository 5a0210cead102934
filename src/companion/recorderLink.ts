import { connect, type Socket } from "node:net";
import { DELIMITER, SHORTEST_CONTENT } from "../protocol/recorder/frame.ts";
import { endsOf } from "./streamServer.ts";

const LONGEST_FRAME = 0x20000;
const CONNECT_TIMEOUT = 5000;
/** How often a lost link is tried again, after a pause each time. */
const TRIES = 15;
/** How many such pauses a link must last to count as back. */
const LASTING = 4;

interface LinkHandlers {
  state(state: { code: 0 | 600 | 601 } | { code: 500; msg: string }): void;
  frame(frame: Uint8Array, source: Socket): void;
  lost(): void;
}

/** The TCP link to the recorder. A lost link reconnects by itself; one that is closed reports nothing more. */
export class RecorderLink {
  private readonly recorder: { host: string; port: number };
  private readonly on: LinkHandlers;
  private readonly retryDelay: number;
  private socket!: Socket;
  private retry?: NodeJS.Timeout;
  private tries = 0;
  private closed = false;
  /** Another number for each connection. */
  connection = 0;

  constructor(recorder: { host: string; port: number }, on: LinkHandlers, retryDelay = 1000) {
    this.recorder = recorder;
    this.on = on;
    this.retryDelay = retryDelay;
    this.open();
  }

  /** Both ends, while the link is open. */
  get addresses() {
    return endsOf(this.socket);
  }

  /** Without an open link the frame is dropped. */
  send(frame: Uint8Array) {
    if (this.addresses) this.socket.write(frame);
  }

  /** Opens the link anew, as when it was lost. */
  drop() {
    this.socket.destroy(new Error("The recorder doesn't answer"));
  }

  close() {
    this.closed = true;
    clearTimeout(this.retry);
    this.socket.destroy();
  }

  private open() {
    const cutter = new FrameCutter();
    let openedAt = Number.POSITIVE_INFINITY;
    // Recorders on this computer, each at a loopback address of its own, then don't share the ports of their streams.
    const localAddress = /^127(\.\d+){3}$/.test(this.recorder.host) ? this.recorder.host : undefined;
    const options = { localAddress, noDelay: true, keepAlive: true, keepAliveInitialDelay: 5000 };
    this.socket = connect({ ...this.recorder, ...options });
    this.socket.setTimeout(CONNECT_TIMEOUT, () => this.drop());
    this.socket.once("connect", () => {
      this.socket.setTimeout(0);
      openedAt = performance.now();
      this.connection = Math.random();
      this.on.state({ code: 0 });
    });
    this.socket.on("data", (bytes) => {
      for (const frame of cutter.feed(bytes)) this.on.frame(frame, this.socket);
    });
    this.socket.on("error", (error) => this.on.state({ code: 500, msg: error.message }));
    this.socket.once("close", () => {
      if (this.closed) return;
      this.on.lost();
      // A recorder may take every connection and soon drop it, as when another phone has it. That is no link.
      if (performance.now() - openedAt > this.retryDelay * LASTING) this.tries = 0;
      if (this.tries++ === TRIES) return this.on.state({ code: 601 });
      this.on.state({ code: 600 });
      this.retry = setTimeout(() => this.open(), this.retryDelay);
    });
  }
}

/** Cuts received bytes into whole frames, unread: whoever reads a frame checks it. */
class FrameCutter {
  private rest: Uint8Array = new Uint8Array();

  feed(bytes: Uint8Array): Uint8Array[] {
    const all = Buffer.concat([this.rest, bytes]);
    const frames: Uint8Array[] = [];
    let start = all.indexOf(DELIMITER);
    for (let end = all.indexOf(DELIMITER, start + 1); end >= 0; end = all.indexOf(DELIMITER, start + 1)) {
      // The delimiter that ends a frame may open the next one too.
      if (end - start > SHORTEST_CONTENT) frames.push(all.subarray(start, end + 1));
      start = end;
    }
    this.rest = start < 0 || all.length - start > LONGEST_FRAME ? new Uint8Array() : all.subarray(start);
    return frames;
  }
}
