import type { IncomingMessage } from "node:http";
import { type Duplex, Readable } from "node:stream";
import { finished } from "node:stream/promises";
import type { ReadableStream as NodeStream } from "node:stream/web";
import { WebSocket, type WebSocketServer } from "ws";
import type { RelayedRequest, Result } from "../protocol/companion.ts";
import { outletOf } from "./outlet.ts";
import type { Page } from "./recorderSession.ts";

/** How a socket reports an end without a goodbye. */
const CUT = 1006;
const MOST_REDIRECTS = 10;
/** How long another server may take to open a socket, in ms. */
const HANDSHAKE = 20_000;

interface Sent extends Omit<RequestInit, "body"> {
  headers: Record<string, string>;
  body: Uint8Array[];
  /** Hears of every piece of the body that leaves. */
  onPiece(): void;
}

/** The requests of all pages, with their addresses. */
const underWay = new Map<Promise<unknown>, string>();

/** Ends with the requests to a service that are under way now, and gives whether there were any. */
export async function requestsTo(service: string): Promise<boolean> {
  const meant = [...underWay].filter(([, url]) => url.includes(service));
  await Promise.all(meant.map(([reply]) => reply));
  return meant.length > 0;
}

/**
 * A page's requests to other servers, which may refuse its origin or hide headers from it. They go on when the page has
 * gone: its last ones end what it had open there.
 */
export class Relay {
  private readonly page: Page;
  /** By their operations, from the first piece of a body to the end of the reply. */
  private readonly requests = new Map<number, { body: Uint8Array[]; aborted: AbortController }>();

  constructor(page: Page) {
    this.page = page;
  }

  private find(id: number) {
    const request = this.requests.get(id) ?? { body: [], aborted: new AbortController() };
    this.requests.set(id, request);
    return request;
  }

  /** Takes the next piece of the body that a request will have. */
  take(id: number, piece: Uint8Array) {
    this.find(id).body.push(piece);
  }

  async send(id: number, request: RelayedRequest): Promise<Result<"request">> {
    const reply = this.ask(id, request);
    underWay.set(reply, request.url);
    await reply;
    underWay.delete(reply);
    return reply;
  }

  private async ask(id: number, { url, method, header, timeout }: RelayedRequest): Promise<Result<"request">> {
    const { body, aborted } = this.find(id);
    /** Only a body is seen to leave. */
    let isUnsent = body.length > 0;
    let limit: NodeJS.Timeout | undefined;
    // Not a signal with a time of its own: once it is joined to another one, it may be collected before it fires.
    const awaitReply = () => {
      clearTimeout(limit);
      limit = setTimeout(() => aborted.abort(new Error("timeout")), timeout);
    };
    try {
      awaitReply();
      const reply = await follow(webAddress(url, "http"), {
        method,
        headers: header,
        body,
        signal: aborted.signal,
        // On a weak line a photo takes minutes.
        onPiece() {
          isUnsent = false;
          awaitReply();
        },
      });
      if (reply.body) {
        const source = Readable.fromWeb(reply.body as NodeStream);
        await finished(source.on("data", (bytes) => this.page.bytes({ id, bytes }, source)));
      }
      return { statusCode: reply.status, header: Object.fromEntries(reply.headers) };
    } catch (error) {
      return { failure: describeFailure(error), isUnsent };
    } finally {
      clearTimeout(limit);
      this.requests.delete(id);
    }
  }

  abort(id: number) {
    this.requests.get(id)?.aborted.abort();
    this.requests.delete(id);
  }
}

/** Follows redirects. Headers and bodies hold the session, so only a bare request goes on to another origin. */
async function follow(url: URL, request: Sent, left = MOST_REDIRECTS): Promise<Response> {
  const { body, onPiece, ...rest } = request;
  const sent = body.length > 0 && inPieces(body, rest.headers, onPiece);
  const reply = await fetch(url, { ...rest, ...sent, redirect: "manual" });
  const location = reply.headers.get("location");
  if (!location || left === 0 || ![301, 302, 303, 307, 308].includes(reply.status)) return reply;
  const target = webAddress(new URL(location, url).href, "http");
  const next = reply.status < 307 ? { ...request, method: "GET", body: [] } : request;
  const isForeign = target.origin !== url.origin;
  if (isForeign && next.body.length > 0) return reply;
  await reply.body?.cancel();
  return follow(target, isForeign ? { ...next, headers: {} } : next, left - 1);
}

/** A body that is taken as it leaves. It names its length, which some servers ask for. */
function inPieces(body: Uint8Array[], headers: Sent["headers"], onPiece: () => void) {
  async function* pieces() {
    for (const piece of body) {
      onPiece();
      yield piece;
    }
  }
  const length = body.reduce((sum, piece) => sum + piece.length, 0);
  // Node takes them as a body, which the browser's types don't know.
  const stream = pieces() as unknown as ReadableStream;
  return { body: stream, duplex: "half", headers: { ...headers, "Content-Length": String(length) } };
}

/** Opens the page's socket once the other server's is open, and passes on what comes from either. */
export function relaySocket(
  sockets: WebSocketServer,
  request: IncomingMessage,
  raw: Duplex,
  head: Buffer,
  encodedUrl: string,
) {
  let remote: WebSocket;
  try {
    remote = new WebSocket(webAddress(decodeURIComponent(encodedUrl), "ws"), { handshakeTimeout: HANDSHAKE });
  } catch {
    raw.destroy();
    return;
  }
  const abandon = () => remote.terminate();
  raw.once("close", abandon);
  remote.on("error", () => raw.destroy());
  remote.once("open", () => {
    raw.off("close", abandon);
    sockets.handleUpgrade(request, raw, head, (page) => {
      passOn(page, remote);
      passOn(remote, page);
      page.once("close", () => remote.close());
      // The page tells a connection that was cut, which it opens again, from one that was ended.
      remote.once("close", (code) => (code === CUT ? page.terminate() : page.close()));
      page.on("error", () => {});
    });
  });
}

function passOn(source: WebSocket, target: WebSocket) {
  const send = outletOf(target);
  source.on("message", (message: Buffer) => send(message, source));
}

/** Addresses of other kinds could lead into this computer. */
export function webAddress(url: string, kind: "http" | "ws"): URL {
  const address = new URL(url);
  if (address.protocol !== `${kind}:` && address.protocol !== `${kind}s:`) throw new Error(`Not an ${kind} address`);
  return address;
}

export function describeFailure(error: unknown): string {
  const { message, cause } = error as Error;
  return cause instanceof Error && cause.message ? cause.message : message;
}
