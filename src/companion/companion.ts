import type { IncomingMessage, Server, ServerResponse } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import {
  companionPath,
  encodeBinary,
  filesPath,
  type Operation,
  requestPath,
  socketPath,
} from "../protocol/companion.ts";
import { openDeviceSide, type Settings } from "./deviceSide.ts";
import { Guard } from "./guard.ts";
import { relayRequest, relaySocket } from "./relay.ts";

/** How much may wait for a slow page before its sources are held back, in bytes. */
const LONGEST_QUEUE = 0x800000;

/** Puts the device side in front of a server of pages, and lets only those pages use it. */
export function attachCompanion(server: Server, settings: Settings) {
  const guard = new Guard();
  const sockets = new WebSocketServer({ noServer: true });
  const servePage = server.listeners("request") as ((request: IncomingMessage, response: ServerResponse) => void)[];

  const answer = async (path: string, request: IncomingMessage, response: ServerResponse) => {
    if (path === requestPath) await relayRequest(request, response);
    else if (path.startsWith(filesPath)) await settings.files.answer(path.slice(filesPath.length), request, response);
    else response.writeHead(404).end();
  };

  server.removeAllListeners("request");
  server.on("request", (request, response) => {
    const [path] = splitAddress(request);
    if (guard.isLocal(request) && !path.startsWith(companionPath)) {
      for (const [name, value] of Object.entries(guard.headers(request))) response.setHeader(name, value);
      for (const serve of servePage) serve.call(server, request, response);
    } else if (guard.isLocal(request) && guard.hasToken(request)) {
      answer(path, request, response).catch(() => response.destroy());
    } else {
      response.writeHead(403).end();
    }
  });

  server.on("upgrade", (request, raw, head) => {
    const [path, query] = splitAddress(request);
    // The development server has a socket of its own.
    if (!path.startsWith(companionPath)) return;
    raw.on("error", () => {});
    if (!guard.isLocal(request) || !guard.hasToken(request)) {
      raw.end("HTTP/1.1 403 Forbidden\r\n\r\n");
    } else if (path === socketPath) {
      relaySocket(sockets, request, raw, head, query);
    } else {
      sockets.handleUpgrade(request, raw, head, (socket) => openPage(socket, settings));
    }
  });
}

function openPage(socket: WebSocket, settings: Settings) {
  const device = openDeviceSide(
    {
      event: (id, result) => socket.send(JSON.stringify({ id, result })),
      bytes(event, source) {
        socket.send(encodeBinary(event), () => source?.resume());
        if (socket.bufferedAmount > LONGEST_QUEUE) source?.pause();
      },
    },
    settings,
  );
  socket.on("message", (message) => device.operate(JSON.parse(String(message)) as Operation));
  socket.on("error", () => {});
  socket.once("close", () => device.close());
}

function splitAddress({ url = "" }: IncomingMessage): [path: string, query: string] {
  const [path = "", query = ""] = url.split("?");
  return [path, query];
}
