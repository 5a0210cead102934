import { fromWebSocket } from "../../platform/webSocket.ts";
import {
  decodeHeader,
  encodeHeader,
  type RelayedReply,
  type Result,
  relayHeader,
  requestPath,
  socketPath,
} from "../../protocol/companion.ts";
import type { Network, PhoneSocket, Query } from "../phone.ts";
import type { CompanionLink } from "./companionLink.ts";
import { nameOf, readFile } from "./files.ts";

const TIMEOUT = 60_000;

/**
 * How many requests of a window are under way at once; the others wait in line. A browser has six connections to the
 * companion, for all of its frames, and servers that hang would keep the application's own pages from loading. One alone
 * never takes the whole line: the user may have left it for another. A login doesn't wait: it has a short limit of its
 * own, and may come after a line that was lost with all that was under way.
 */
const MOST_AT_ONCE = 3;
const MOST_TO_ONE_SERVER = 2;
const underWay: string[] = [];
const waiting: { server: string; start: () => void }[] = [];

const decoder = new TextDecoder();

/** Through the companion: platform servers may refuse other origins, and a browser hides some of their headers. */
export const relayed: Pick<Network, "request" | "socket"> = {
  request({ url, method = "GET", data, header = {}, timeout = TIMEOUT, reply = "json" }) {
    const aborted = new AbortController();
    const isJson = data !== undefined && !(data instanceof Uint8Array);
    const done = relay({
      url,
      method,
      header: { ...(isJson && { "Content-Type": "application/json" }), ...header },
      timeout,
      body: isJson ? JSON.stringify(data) : (data as BufferSource | undefined),
      signal: aborted.signal,
    }).then(({ body, ...rest }) => ({ ...rest, data: reply === "bytes" ? body : parse(decoder.decode(body)) }));
    return { done, abort: () => aborted.abort() };
  },

  socket: (url) => openSocket(url),
};

export function createNetwork(link: CompanionLink): Network {
  return {
    ...relayed,

    async upload({ url, filePath, name, formData = {}, header = {} }) {
      const form = new FormData();
      for (const [key, value] of Object.entries(formData)) form.append(key, value);
      const file = await readFile(filePath);
      form.append(name, file, nameOf(filePath).replace(/^[^.]+$/, `$&.${file.type.split("/")[1] ?? "jpg"}`));
      // Writes the form and names the mark between its parts.
      const packed = new Response(form);
      const type = { "Content-Type": packed.headers.get("Content-Type") ?? "" };
      const body = await packed.arrayBuffer();
      const reply = await relay({ url, method: "POST", header: { ...header, ...type }, timeout: TIMEOUT, body });
      return { statusCode: reply.statusCode, header: reply.header, data: decoder.decode(reply.body) };
    },

    download: ({ url }) =>
      new Promise((resolve, reject) => {
        const event = ({ code, msg, progress, status, path = "" }: Result<"download">) => {
          if (code === 200 && progress !== "100") return;
          off();
          // A download that broke off has the status of a good one, and no file.
          if (path || status >= 300) resolve({ statusCode: status, tempFilePath: path });
          else reject({ errMsg: `downloadFile:fail ${msg}` });
        };
        const off = link.watch("download", { url }, { event });
      }),

    ownNetwork: () => link.ask("ownNetwork"),
  };
}

interface Request {
  url: string;
  method: string;
  header: Query;
  timeout: number;
  body?: BodyInit;
  signal?: AbortSignal;
}

async function relay({ body, signal, ...request }: Request): Promise<RelayedReply & { body: Uint8Array }> {
  const headers = { [relayHeader]: encodeHeader(request) };
  async function send() {
    const reply = await fetch(requestPath, { method: "POST", headers, body, signal });
    if (!reply.ok) throw new Error(await reply.text());
    const answer = decodeHeader<RelayedReply>(reply.headers.get(relayHeader) ?? "");
    return { ...answer, body: new Uint8Array(await reply.arrayBuffer()) };
  }
  try {
    return await (request.timeout < TIMEOUT ? send() : inLine(new URL(request.url).hostname, send));
  } catch (error) {
    throw { errMsg: `request:fail ${signal?.aborted ? "abort" : (error as Error).message}` };
  }
}

const hasRoom = (server: string) =>
  underWay.length < MOST_AT_ONCE && underWay.filter((other) => other === server).length < MOST_TO_ONE_SERVER;

async function inLine<T>(server: string, send: () => Promise<T>): Promise<T> {
  if (hasRoom(server)) underWay.push(server);
  else await new Promise<void>((start) => waiting.push({ server, start }));
  try {
    return await send();
  } finally {
    underWay.splice(underWay.indexOf(server), 1);
    // The newest first: many favourites that are being refreshed don't hold up what the user asks for now.
    const next = waiting.findLast((request) => hasRoom(request.server));
    if (next) {
      waiting.splice(waiting.indexOf(next), 1);
      underWay.push(next.server);
      next.start();
    }
  }
}

/** What isn't JSON stays a text. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

const openSocket = (url: string): PhoneSocket =>
  fromWebSocket(new WebSocket(`${location.origin.replace("http", "ws")}${socketPath}?${encodeURIComponent(url)}`));
