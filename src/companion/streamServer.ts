import { createServer, type Socket } from "node:net";

/** The addresses of a link to the recorder. */
interface Ends {
  own: string;
  recorder: string;
}

/** None unless the link is open. */
export function endsOf(link?: Socket): Ends | undefined {
  const { localAddress: own, remoteAddress: recorder } = link ?? {};
  return own && recorder ? { own, recorder } : undefined;
}

export interface StreamServer {
  /** Ends the connections but goes on listening. */
  disconnect(): void;
  close(): void;
}

/** Waits for the recorder at this end of its link. Nobody else is let in. */
export function awaitRecorder(
  link: Ends,
  port: number,
  on: { ready?(): void; taken?(): void; socket(socket: Socket): void },
): StreamServer {
  const sockets = new Set<Socket>();
  let closed = false;
  const server = createServer((socket) => {
    if (socket.remoteAddress !== link.recorder) {
      socket.destroy();
      return;
    }
    sockets.add(socket);
    socket.on("error", () => {}).on("close", () => sockets.delete(socket));
    on.socket(socket);
  });
  server.on("error", ({ code }: NodeJS.ErrnoException) => code === "EADDRINUSE" && !closed && on.taken?.());
  server.listen(port, link.own, () => {
    if (closed) server.close();
    else on.ready?.();
  });
  const disconnect = () => {
    for (const socket of sockets) socket.destroy();
  };
  return {
    disconnect,
    close() {
      closed = true;
      server.close();
      disconnect();
    },
  };
}
