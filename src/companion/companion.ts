/*
 * Takes over the request and upgrade events of an HTTP server. Requests for pages go on to the
 * listeners the server had before, with a token cookie on the reply; paths under the companion's
 * prefix need that cookie back and lead to stored files or a WebSocket. There, the relay path is
 * handed on with its query, while another path opens a device side that lives as long as its
 * socket.
 */
import type { IncomingMessage, Server, ServerResponse } from "node:http";
import type { Readable } from "node:stream";
import { type WebSocket, WebSocketServer } from "ws";
import {
  companionPath,
  decodeBinary,
  encodeBinary,
  filesPath,
  type Operation,
  socketPath,
} from "../protocol/companion.ts";
import { openDeviceSide, type Settings } from "./deviceSide.ts";
import { Guard, headersFor } from "./guard.ts";
import { outletOf } from "./outlet.ts";
import { relaySocket } from "./relay.ts";

/** How a socket is closed after a message that makes no sense. */
const NOT_UNDERSTOOD = 1007;

/** Puts the device side in front of a server of pages, and lets only those pages use it. */
export function attachCompanion(server: Server, settings: Settings) {
  const guard = new Guard();
  const sockets = new WebSocketServer({ noServer: true });
  // Copied before the listeners are removed below; taken afterwards, the list would be empty and
  // no page would be served.
  const servePage = server.listeners("request") as ((request: IncomingMessage, response: ServerResponse) => void)[];

  const answer = async (path: string, request: IncomingMessage, response: ServerResponse) => {
    if (path.startsWith(filesPath)) await settings.files.answer(path.slice(filesPath.length), request, response);
    else response.writeHead(404).end();
  };

  const answerPage = async (request: IncomingMessage, response: ServerResponse) => {
    response.setHeader("Set-Cookie", guard.setCookie(request));
    // A file may vanish while it is being sent, as when the pages are built anew.
    response.on("pipe", (file: Readable) => {
      // pipe passes on neither a read error nor an early close: without these two lines a failed
      // read would leave the reply hanging, and a browser that goes away would leave the file
      // open.
      file.on("error", () => response.destroy());
      response.once("close", () => file.destroy());
    });
    for (const serve of servePage) serve.call(server, request, response);
  };

  server.removeAllListeners("request");
  server.on("request", (request, response) => {
    const [path] = splitAddress(request);
    for (const [name, value] of Object.entries(headersFor(path))) response.setHeader(name, value);
    if (guard.isLocal(request) && !path.startsWith(companionPath)) {
      answerPage(request, response).catch(() => response.destroy());
    } else if (guard.isLocal(request) && guard.hasToken(request)) {
      answer(path, request, response).catch(() => response.destroy());
    } else {
      response.writeHead(403).end();
    }
  });

  server.on("upgrade", (request, raw, head) => {
    const [path, query] = splitAddress(request);
    // An error event without a listener is thrown and would end the process, for example when the
    // connection is reset during the upgrade.
    raw.on("error", () => {});
    // Outside the prefix the raw socket belongs to another upgrade listener. A count of 1 means
    // there is none, so nobody else would ever answer.
    if (!path.startsWith(companionPath)) {
      // The development server has a socket of its own.
      if (server.listenerCount("upgrade") === 1) raw.end("HTTP/1.1 404 Not Found\r\n\r\n");
    } else if (!guard.isLocal(request) || !guard.hasToken(request)) {
      raw.end("HTTP/1.1 403 Forbidden\r\n\r\n");
    } else if (path === socketPath) {
      relaySocket(sockets, request, raw, head, query);
    } else {
      sockets.handleUpgrade(request, raw, head, (socket) => openPage(socket, settings));
    }
  });
}

function openPage(socket: WebSocket, settings: Settings) {
  const send = outletOf(socket);
  const device = openDeviceSide(
    {
      event: (id, result) => send(JSON.stringify({ id, result })),
      // The source goes along so that the outlet can pause it once more than 8 MiB wait, and
      // resume it when no more than 4 MiB do.
      bytes: (event, source) => send(encodeBinary(event), source),
    },
    settings,
  );
  // ws delivers binary messages as Node buffers by default; the cast below needs a real
  // ArrayBuffer.
  socket.binaryType = "arraybuffer";
  socket.on("message", (message, isBinary) => {
    try {
      // The catch is for messages that can't be decoded or parsed. A failing handler doesn't get
      // there, because operate is async and logs it itself.
      if (isBinary) device.take(decodeBinary(message as ArrayBuffer));
      else device.operate(readOperation(String(message)));
    } catch {
      socket.close(NOT_UNDERSTOOD);
    }
  });
  socket.on("error", () => {});
  socket.once("close", () => device.close());
}

function readOperation(message: string): Operation {
  const operation = JSON.parse(message);
  if (typeof operation.id !== "number" || typeof operation.name !== "string") throw new TypeError("No operation");
  return operation;
}

function splitAddress({ url = "" }: IncomingMessage): [path: string, query: string] {
  const [path = "", query = ""] = url.split("?");
  return [path, query];
}
