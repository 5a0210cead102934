import { concat } from "../../protocol/bytes.ts";
import {
  type BinaryEvent,
  type CompanionEvent,
  companionPath,
  decodeBinary,
  encodeBinary,
  type OperationName,
  type Options,
  type RelayedReply,
  type RelayedRequest,
  type Result,
} from "../../protocol/companion.ts";
import type { Off } from "../phone.ts";

const TRIES = 4;
/** How many bytes of a body leave at once: as many as pass on a weak line within a request's time. */
const PIECE = 0x10000;

interface Handlers<Name extends OperationName> {
  event?(result: Result<Name>): void;
  bytes?(event: BinaryEvent): void;
  /** The companion is gone: at once for what isn't given anew, else after some tries to find it. */
  lost?(): void;
}

export interface CompanionLink {
  send<Name extends OperationName>(name: Name, options?: Options<Name>): void;
  /** For an operation with one answer. */
  ask<Name extends OperationName>(name: Name, options?: Options<Name>): Promise<Result<Name>>;
  /** For an operation whose events go on; `lasting` gives it anew when the companion comes back. */
  watch<Name extends OperationName>(
    name: Name,
    options: Options<Name>,
    handlers: Handlers<Name>,
    lasting?: boolean,
  ): Off;
  /** To another server. It is sent once: when the companion goes meanwhile, it has failed. */
  request(
    request: RelayedRequest,
    body: Uint8Array,
  ): { done: Promise<RelayedReply & { body: Uint8Array }>; abort(): void };
}

/**
 * The page's way to its companion. It opens with the first message and reconnects by itself, and what is given meanwhile
 * waits.
 */
export function openCompanion(retryDelay = 1000): CompanionLink {
  const waiting = new Map<number, (string | Uint8Array<ArrayBuffer>)[]>();
  /** `again` is what the next connection is given anew. */
  const watched = new Map<number, { handlers: Handlers<OperationName>; again?: string }>();
  let socket: WebSocket | undefined;
  let failures = 0;
  let lastId = 0;

  function open() {
    socket = new WebSocket(location.origin.replace("http", "ws") + companionPath);
    socket.binaryType = "arraybuffer";
    socket.onopen = () => {
      failures = 0;
      for (const message of [...waiting.values()].flat()) socket?.send(message);
      waiting.clear();
    };
    socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
      if (typeof data === "string") {
        const { id, result } = JSON.parse(data) as CompanionEvent;
        watched.get(id)?.handlers.event?.(result as never);
      } else {
        const event = decodeBinary(data);
        watched.get(event.id)?.handlers.bytes?.(event);
      }
    };
    socket.onclose = () => {
      failures++;
      for (const [id, { handlers, again }] of watched) {
        if (again) waiting.set(id, [again]);
        if (!again || failures === TRIES) handlers.lost?.();
      }
      setTimeout(reopen, retryDelay);
    };
  }

  /** A companion that was started anew takes only those who have a page from it. */
  async function reopen() {
    await fetch("/", { method: "HEAD", cache: "no-store" }).catch(() => {});
    open();
  }

  function post(id: number, message: string | Uint8Array<ArrayBuffer>) {
    if (!socket) open();
    if (socket?.readyState === WebSocket.OPEN) socket.send(message);
    else waiting.set(id, [...(waiting.get(id) ?? []), message]);
  }

  function forget(id: number) {
    watched.delete(id);
    waiting.delete(id);
  }

  function watch(name: OperationName, options: unknown, handlers: Handlers<OperationName>, lasting = false): Off {
    const id = ++lastId;
    const message = JSON.stringify({ id, name, options });
    watched.set(id, { handlers, again: lasting ? message : undefined });
    post(id, message);
    return () => forget(id);
  }

  function request(options: RelayedRequest, body: Uint8Array) {
    const id = ++lastId;
    const received: Uint8Array[] = [];
    let end = (_result: Result<"request">) => {};
    const done = new Promise<RelayedReply & { body: Uint8Array }>((resolve, reject) => {
      end = (result) => {
        forget(id);
        if ("failure" in result) reject({ errMsg: `request:fail ${result.failure}`, isUnsent: result.isUnsent });
        else resolve({ ...result, body: concat(received) });
      };
    });
    const bytes = (piece: BinaryEvent) => received.push(piece.bytes);
    watched.set(id, { handlers: { event: end, bytes, lost: () => end({ failure: "no companion" }) } });

    // All at once: a page that is being closed has no later moment.
    for (let at = 0; at < body.length; at += PIECE) {
      post(id, encodeBinary({ id, bytes: body.subarray(at, at + PIECE) }));
    }
    post(id, JSON.stringify({ id, name: "request", options }));

    const abort = () => {
      end({ failure: "abort" });
      post(id, JSON.stringify({ id, name: "abort" }));
    };
    return { done, abort };
  }

  return {
    send: (name, options) => post(++lastId, JSON.stringify({ id: lastId, name, options })),
    ask: (name, options) =>
      new Promise((resolve) => {
        const event = (result: never) => {
          off();
          resolve(result);
        };
        const off = watch(name, options, { event }, true);
      }),
    watch,
    request,
  };
}
