import { fromWebSocket } from "../../platform/webSocket.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";
import { isInApp } from "../host/bridge.ts";

/**
 * Inside another site's page there is no phone, and the platform must allow this origin. Requests outlive the page, or
 * its cameras would send on once it is closed.
 */
const browserNetwork: typeof phoneNetwork = {
  request({ url, method, data, header, timeout = 60_000, reply = "json" }) {
    const control = new AbortController();
    const signal = AbortSignal.any([control.signal, AbortSignal.timeout(timeout)]);
    const body = (data instanceof Uint8Array ? data : JSON.stringify(data)) as BodyInit;
    const done = fetch(url, { method, body, headers: header, signal, keepalive: true }).then(async (response) => ({
      statusCode: response.status,
      header: Object.fromEntries(response.headers),
      data: reply === "bytes" ? new Uint8Array(await response.arrayBuffer()) : await response.json(),
    }));
    return { done, abort: () => control.abort() };
  },
  requestsTo: async () => false,
  socket: (url) => fromWebSocket(new WebSocket(url)),
};

/** The way to the platform's servers. */
export const network = () => (isInApp() ? phoneNetwork : browserNetwork);
