import type { SocketLike } from "./socket.ts";

/** A browser's WebSocket in the phone's form. */
export function fromWebSocket(socket: WebSocket) {
  socket.binaryType = "arraybuffer";
  const listen = <Name extends keyof WebSocketEventMap>(
    name: Name,
    listener: (event: WebSocketEventMap[Name]) => void,
  ) => {
    socket.addEventListener(name, listener);
    return () => socket.removeEventListener(name, listener);
  };

  return {
    send(bytes: Uint8Array) {
      if (socket.readyState === socket.OPEN) socket.send(bytes as BufferSource);
    },
    close: () => socket.close(),
    on(event: "open" | "message" | "close" | "error", handler: (value: never) => void) {
      const call = handler as (value?: unknown) => void;
      if (event === "open") return listen("open", () => call());
      if (event === "message") return listen("message", ({ data }) => call(new Uint8Array(data)));
      // A browser tells of a cut connection by its close alone, and of a failed one by both.
      return listen("close", ({ wasClean }) => {
        if (event === "close" && wasClean) call();
        if (event === "error" && !wasClean) call({ errMsg: "connectSocket:fail" });
      });
    },
  } satisfies SocketLike;
}
