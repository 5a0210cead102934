import type { WebSocket } from "ws";

/** How much may wait for a slow reader before its sources are held back, in bytes. */
const LONGEST_QUEUE = 0x800000;
/** What a waiting message takes besides its content. */
const OVERHEAD = 256;

export interface Source {
  pause(): void;
  resume(): void;
}

/** Sends over a socket, and holds a message's source back while the other end can't keep up. */
export function outletOf(socket: Pick<WebSocket, "send">) {
  const held = new Set<Source>();
  let waiting = 0;
  return (message: string | Uint8Array, source?: Source) => {
    const size = message.length + OVERHEAD;
    waiting += size;
    socket.send(message, () => {
      waiting -= size;
      if (waiting > LONGEST_QUEUE / 2) return;
      for (const source of held) source.resume();
      held.clear();
    });
    if (!source || waiting <= LONGEST_QUEUE) return;
    source.pause();
    held.add(source);
  };
}
