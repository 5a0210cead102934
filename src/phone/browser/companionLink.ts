import {
  type BinaryEvent,
  type CompanionEvent,
  companionPath,
  decodeBinary,
  type OperationName,
  type Options,
  type Result,
} from "../../protocol/companion.ts";
import type { Off } from "../phone.ts";

const TRIES = 4;

interface Handlers<Name extends OperationName> {
  event?(result: Result<Name>): void;
  bytes?(event: BinaryEvent): void;
  /** The companion is gone, perhaps for good. */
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
}

/** The page's way to its companion. It reconnects by itself, and what is given meanwhile waits. */
export function openCompanion(retryDelay = 1000): CompanionLink {
  const waiting = new Map<number, string>();
  const watched = new Map<number, { message: string; handlers: Handlers<OperationName>; lasting: boolean }>();
  let socket: WebSocket;
  let failures = 0;
  let lastId = 0;

  function open() {
    socket = new WebSocket(location.origin.replace("http", "ws") + companionPath);
    socket.binaryType = "arraybuffer";
    socket.onopen = () => {
      failures = 0;
      for (const message of waiting.values()) socket.send(message);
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
      for (const [id, { message, handlers, lasting }] of watched) {
        if (lasting) waiting.set(id, message);
        if (failures === TRIES) handlers.lost?.();
      }
      setTimeout(reopen, retryDelay);
    };
  }

  /** A companion that was started anew takes only those who have a page from it. */
  async function reopen() {
    await fetch("/", { method: "HEAD", cache: "no-store" }).catch(() => {});
    open();
  }

  function post(id: number, message: string) {
    if (socket.readyState === WebSocket.OPEN) socket.send(message);
    else waiting.set(id, message);
  }

  function watch(name: OperationName, options: unknown, handlers: Handlers<OperationName>, lasting = false): Off {
    const id = ++lastId;
    const message = JSON.stringify({ id, name, options });
    watched.set(id, { message, handlers, lasting });
    post(id, message);
    return () => {
      watched.delete(id);
      waiting.delete(id);
    };
  }

  open();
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
  };
}
