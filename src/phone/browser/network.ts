/*
 * Carries the application's requests, uploads, downloads and sockets through the companion.
 * Request bodies go out as bytes, and replies come back as bytes that are parsed on this side as
 * the caller asks. An upload packs its form here and then takes the same way as a request, while a
 * download is watched through events until it ends.
 */
import { fromWebSocket } from "../../platform/webSocket.ts";
import { type Result, socketPath } from "../../protocol/companion.ts";
import { packForm } from "../../protocol/multipart.ts";
import type { Network, PhoneSocket } from "../phone.ts";
import type { CompanionLink } from "./companionLink.ts";
import { nameOf, readFile } from "./files.ts";

/**
 * Holds for requests that name no timeout of their own, and for uploads.
 */
const TIMEOUT = 60_000;

/** Through the companion: platform servers may refuse other origins, and a browser hides some of their headers. */
export const relayed = (link: CompanionLink): Pick<Network, "request" | "requestsTo" | "socket"> => ({
  request({ url, method = "GET", data, header = {}, timeout = TIMEOUT, reply = "json" }) {
    // Bytes go out untouched and a missing body becomes an empty one. Anything else is sent as
    // JSON, null included.
    const isJson = data !== undefined && !(data instanceof Uint8Array);
    const type = isJson && { "Content-Type": "application/json" };
    const body = isJson ? new TextEncoder().encode(JSON.stringify(data)) : (data ?? new Uint8Array());
    // The caller's headers come last, so a Content-Type of its own replaces the JSON one.
    const { done, abort } = link.request({ url, method, header: { ...type, ...header }, timeout }, body);
    return { done: done.then(({ body, ...rest }) => ({ ...rest, data: read(body, reply) })), abort };
  },

  requestsTo: (service) => link.ask("requestsTo", { service }),
  socket: (url) => openSocket(url),
});

export function createNetwork(link: CompanionLink): Network {
  return {
    ...relayed(link),

    async upload({ url, filePath, name, formData = {}, header = {}, reply = "json" }) {
      const form = new FormData();
      for (const [key, value] of Object.entries(formData)) form.append(key, value);
      const file = await readFile(filePath);
      // A name without a dot gets its ending from the file's type: "photo" of type image/png
      // becomes "photo.png". A file without a type gets "jpg".
      form.append(name, file, nameOf(filePath).replace(/^[^.]+$/, `$&.${file.type.split("/")[1] ?? "jpg"}`));
      const packed = await packForm(form);
      // Here the packed form's headers come last, since they must fit the packed body.
      const request = { url, method: "POST", header: { ...header, ...packed.header }, timeout: TIMEOUT };
      const { body, ...rest } = await link.request(request, packed.data).done;
      return { ...rest, data: read(body, reply) };
    },

    download: ({ url }) =>
      new Promise((resolve, reject) => {
        const event = ({ code, msg, progress, status, path = "" }: Result<"download">) => {
          // Code 200 also comes with mere progress, and only "100" ends it. Any other code ends
          // the download at once.
          if (code === 200 && progress !== "100") return;
          off();
          // A download that broke off has the status of a good one, and no file.
          if (path || status >= 300) resolve({ statusCode: status, tempFilePath: path });
          else reject({ errMsg: `downloadFile:fail ${msg}` });
        };
        const lost = () => reject({ errMsg: "downloadFile:fail no companion" });
        const off = link.watch("download", { url }, { event, lost });
      }),

    ownNetwork: () => link.ask("ownNetwork"),
  };
}

/** What isn't JSON stays a text. */
function read(body: Uint8Array, reply: "bytes" | "json"): unknown {
  if (reply === "bytes") return body;
  // An empty body can't be parsed either and comes back as an empty string.
  const text = new TextDecoder().decode(body);
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/**
 * Replacing "http" by "ws" also turns "https" into "wss". The target is encoded whole, so its own
 * "?" and "&" don't mix with this address.
 */
const openSocket = (url: string): PhoneSocket =>
  fromWebSocket(new WebSocket(`${location.origin.replace("http", "ws")}${socketPath}?${encodeURIComponent(url)}`));
