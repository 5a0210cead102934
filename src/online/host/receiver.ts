import type { HostCallbacks, InitMessage } from "../../protocol/host.ts";

type Taker = (message: InitMessage | null) => void;

const DELAY = 500;

/** What the shell has sent last. */
let appData: InitMessage | null = null;
let waiting: Taker | undefined;

/** Hands over the shell's message after a moment: null when it hasn't come yet, and then again when it comes. */
export function callAppData(take: Taker) {
  setTimeout(() => {
    take(appData);
    if (!appData) waiting = take;
  }, DELAY);
}

const receiver: Pick<HostCallbacks, "receiveDataFromApp"> = {
  receiveDataFromApp(message) {
    appData = message;
    waiting?.(message);
    waiting = undefined;
  },
};

/** The fields of a server record that hold its outer and its inner address. */
export const serverIpType = { SERVER_IP: "serverIp", SERVER_INNER_IP: "serverInnerIp" };

const settings = {
  enMap: "Google",
  serverIp: serverIpType.SERVER_IP,
  wsReconnectMax: 5,
  wsReconnectTime: 5,
  mapCenter: { lat: 34.760995, lng: 109.910842 },
};

/** The settings as they are now: a script of the page may change them. */
export const pageSettings = globalThis as Partial<typeof settings>;

Object.assign(globalThis, receiver, settings, { callAppData });
