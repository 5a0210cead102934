const CANNOT_WORK = 608;
/** For its first message, in ms. */
const PATIENCE = 10_000;

/** Whether a desktop program on this computer is meant to send the voice. A secure page can't reach one. */
export const isForCollector = (pushUrl: string) =>
  location.protocol !== "https:" && /localhost|127\.0\.0\.1|0\.0\.0\.0|\[::1\]/i.test(pushUrl);

/** The socket to that program, which sends for as long as it is open; nothing when there is no such program. */
export function probeCollector(pushUrl: string): Promise<WebSocket | undefined> {
  return new Promise<WebSocket | undefined>((resolve) => {
    const { protocol, host } = new URL(pushUrl);
    const socket = new WebSocket(`${protocol === "https:" ? "wss" : "ws"}://${host}/ws`);
    const timer = setTimeout(decide, PATIENCE, false);
    function decide(isPresent: boolean) {
      clearTimeout(timer);
      Object.assign(socket, { onmessage: null, onerror: null, onclose: null });
      if (!isPresent) socket.close();
      resolve(isPresent ? socket : undefined);
    }
    socket.onopen = () => socket.send(pushUrl);
    socket.onmessage = ({ data }) => decide(codeOf(data) !== CANNOT_WORK);
    socket.onerror = () => decide(false);
    socket.onclose = () => decide(false);
  }).catch(() => undefined);
}

function codeOf(message: string): unknown {
  try {
    return JSON.parse(message).code;
  } catch {
    return undefined;
  }
}
