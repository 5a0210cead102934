/*
 * Keeps at most one outgoing client socket and one awaiting server for a page, and reports their
 * state and bytes under the id of the operation that opened them. A new connect or bind replaces
 * the one before.
 */
import { connect, type Socket } from "node:net";
import type { Page } from "./recorderSession.ts";
import { awaitRecorder, endsOf, type StreamServer } from "./streamServer.ts";

/** Bare sockets to and from the recorder. */
export class RawTcp {
  private readonly page: Page;
  private client?: Socket;
  private server?: StreamServer;

  constructor(page: Page) {
    this.page = page;
  }

  connect(id: number, recorder: { host: string; port: number }) {
    this.client?.destroy();
    this.client = connect(recorder);
    // Keeps a failed connection from being thrown; the close event that follows tells the page
    // with status "1".
    this.client.on("error", () => {});
    this.client.once("connect", () => this.page.event(id, { status: "0" }));
    this.client.once("close", () => this.page.event(id, { status: "1" }));
    this.passOn(id, this.client);
  }

  /** `link` is another link to the recorder, if there is one. */
  bind(id: number, port: number, link = endsOf(this.client)) {
    // Comes before the check, so the old server ends even when there is no link for a new one.
    this.unbind();
    if (!link) return;
    this.server = awaitRecorder(link, port, {
      socket: (socket) => {
        socket.once("close", () => this.page.event(id, { code: 2 }));
        this.passOn(id, socket);
      },
    });
  }

  disconnect() {
    this.server?.disconnect();
  }

  unbind() {
    this.server?.close();
    this.server = undefined;
  }

  close() {
    this.unbind();
    this.client?.destroy();
  }

  private passOn(id: number, socket: Socket) {
    socket.on("data", (bytes) => {
      // The socket is named as the source, so a slow page holds back this stream instead of
      // filling memory.
      this.page.bytes({ id, bytes }, socket);
    });
  }
}
