import { onTestFinished, vi } from "vitest";

/** A WebSocket whose other end is the test. */
export class FakeSocket extends EventTarget {
  static readonly sockets: FakeSocket[] = [];
  readonly OPEN = 1;
  readyState = 0;
  readonly url: string;
  readonly sent: Uint8Array[] = [];

  constructor(url: string) {
    super();
    this.url = url;
    FakeSocket.sockets.push(this);
  }
  send(bytes: Uint8Array) {
    this.sent.push(bytes);
  }
  close() {
    this.readyState = 3;
  }
  get isClosed() {
    return this.readyState === 3;
  }
  /** The other end has closed it, or the line was cut. */
  end(wasClean: boolean) {
    this.readyState = 3;
    this.dispatchEvent(Object.assign(new Event("close"), { wasClean }));
  }
  accept() {
    this.readyState = this.OPEN;
    this.dispatchEvent(new Event("open"));
  }
  deliver(bytes: Uint8Array) {
    this.dispatchEvent(new MessageEvent("message", { data: bytes.slice().buffer }));
  }
}

/** Until the test ends every new WebSocket is a fake one, and joins the returned list. */
export function fakeSockets() {
  FakeSocket.sockets.length = 0;
  vi.stubGlobal("WebSocket", FakeSocket);
  onTestFinished(() => void vi.unstubAllGlobals());
  return FakeSocket.sockets;
}
