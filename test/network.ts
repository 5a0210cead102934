import { WebSocket } from "ws";
import type { HttpReply, Network } from "../src/phone/phone.ts";
import { fromWebSocket } from "../src/platform/webSocket.ts";

const toReply = async (response: Response, reply: "bytes" | "json"): Promise<HttpReply> => ({
  statusCode: response.status,
  header: Object.fromEntries(response.headers),
  data: reply === "bytes" ? new Uint8Array(await response.arrayBuffer()) : await response.json(),
});

/** A phone's network without a phone. Every file that it uploads is the same picture. */
export const network: Pick<Network, "request" | "upload" | "socket"> = {
  request({ url, method, data, header, reply = "json" }) {
    const control = new AbortController();
    const body = (data instanceof Uint8Array ? data : JSON.stringify(data)) as BodyInit;
    const response = fetch(url, { method, body, headers: header, signal: control.signal });
    return { done: response.then((response) => toReply(response, reply)), abort: () => control.abort() };
  },
  async upload({ url, name, formData = {}, header, reply = "json" }) {
    const body = new FormData();
    body.set(name, new File(["picture"], "picture.jpg"));
    for (const [field, value] of Object.entries(formData)) if (field !== name) body.set(field, value);
    return toReply(await fetch(url, { method: "POST", body, headers: header }), reply);
  },
  // An error that nobody listens to ends Node; a browser only tells of the close that follows it.
  socket: (url) => fromWebSocket(new WebSocket(url).on("error", () => {}) as never),
};
