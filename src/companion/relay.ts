import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { WebSocket, type WebSocketServer } from "ws";
import {
  decodeHeader,
  encodeHeader,
  type RelayedReply,
  type RelayedRequest,
  relayHeader,
} from "../protocol/companion.ts";
import { outletOf } from "./outlet.ts";

/** How a socket reports an end without a goodbye. */
const CUT = 1006;
const MOST_REDIRECTS = 10;
/** How long another server may take to open a socket, in ms. */
const HANDSHAKE = 20_000;
/** How many bytes of a body leave at once. */
const PIECE = 65_536;

interface Sent extends Omit<RequestInit, "body"> {
  headers: Record<string, string>;
  body?: Buffer;
  /** Hears of every piece of the body that leaves. */
  onPiece(): void;
}

/** Sends a page's request to another server, which may refuse the page's origin or hide headers from it. */
export async function relayRequest(incoming: IncomingMessage, outgoing: ServerResponse) {
  const aborted = new AbortController();
  outgoing.once("close", () => aborted.abort());
  let limit: NodeJS.Timeout | undefined;
  try {
    const request = decodeHeader<RelayedRequest>(String(incoming.headers[relayHeader]));
    const body = await buffer(incoming);
    // Not a signal with a time of its own: once it is joined to another one, it may be collected before it fires.
    const awaitReply = () => {
      clearTimeout(limit);
      limit = setTimeout(() => aborted.abort(new Error("timeout")), request.timeout);
    };
    awaitReply();
    const reply = await follow(webAddress(request.url, "http"), {
      method: request.method,
      headers: request.header,
      body: body.length > 0 ? body : undefined,
      signal: aborted.signal,
      // On a weak line a photo takes minutes.
      onPiece: awaitReply,
    });
    const answer: RelayedReply = { statusCode: reply.status, header: Object.fromEntries(reply.headers) };
    outgoing.writeHead(200, { "Content-Type": "application/octet-stream", [relayHeader]: encodeHeader(answer) });
    if (reply.body) await pipeline(reply.body, outgoing);
    else outgoing.end();
  } catch (error) {
    if (outgoing.headersSent) outgoing.destroy();
    else outgoing.writeHead(502).end(describeFailure(error));
  } finally {
    clearTimeout(limit);
  }
}

/** Follows redirects. Headers and bodies hold the session, so only a bare request goes on to another origin. */
async function follow(url: URL, request: Sent, left = MOST_REDIRECTS): Promise<Response> {
  const { body, onPiece, ...rest } = request;
  const reply = await fetch(url, { ...rest, ...(body && inPieces(body, rest.headers, onPiece)), redirect: "manual" });
  const location = reply.headers.get("location");
  if (!location || left === 0 || ![301, 302, 303, 307, 308].includes(reply.status)) return reply;
  const target = webAddress(new URL(location, url).href, "http");
  const next = reply.status < 307 ? { ...request, method: "GET", body: undefined } : request;
  const isForeign = target.origin !== url.origin;
  if (isForeign && next.body) return reply;
  await reply.body?.cancel();
  return follow(target, isForeign ? { ...next, headers: {} } : next, left - 1);
}

/** A body that is taken as it leaves. It names its length, which some servers ask for. */
function inPieces(body: Buffer, headers: Sent["headers"], onPiece: () => void) {
  async function* pieces() {
    for (let at = 0; at < body.length; at += PIECE) {
      onPiece();
      yield body.subarray(at, at + PIECE);
    }
  }
  // Node takes them as a body, which the browser's types don't know.
  const stream = pieces() as unknown as ReadableStream;
  return { body: stream, duplex: "half", headers: { ...headers, "Content-Length": String(body.length) } };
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
