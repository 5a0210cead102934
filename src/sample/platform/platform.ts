import { randomInt } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";
import { platformAddresses } from "../../protocol/platform/address.ts";
import { resBuffer } from "../../protocol/platform/frame.ts";
import { serverOptions } from "../../protocol/serverOptions.ts";
import type { Platform } from "./answers.ts";
import { commandSession } from "./commands.ts";
import { createFleet } from "./fleet.ts";
import { createRecords } from "./installationRecords.ts";
import { MediaServer } from "./mediaServer.ts";
import { answerRequest } from "./requests.ts";
import { createSessions, createUsers, type SampleUser } from "./users.ts";
import { StreamServer } from "./video/streamServer.ts";
import { Uploads } from "./video/uploads.ts";

/** Of a request or a message, in bytes; photos are the largest. */
const LONGEST_BODY = 0x2000000;

/** Where the clients of a platform look for its live pictures. */
const mediaPort = (port: number) =>
  Number(platformAddresses({ ip: "http://host", port: String(port) }).videoIP.split(":")[1]);

/** Counts the ports up: clients of a platform that has just closed would still write to their lost connections. */
let started = randomInt(200);

/** Without a port it takes a free one whose media port is free too. */
export async function startSamplePlatform({ port = 0, host = "127.0.0.1" } = {}): Promise<SamplePlatform> {
  // The media port follows from the first digit.
  const ending = 800 + (started++ % 200);
  const ports = port ? [port] : [1, 2, 3, 4, 5, 6, 7, 9, 8].map((digit) => digit * 1000 + ending);
  for (const free of ports) {
    const platform = new SamplePlatform();
    try {
      await platform.start(free, host, mediaPort(free));
      return platform;
    } catch (error) {
      await platform.close();
      if (port) throw error;
    }
  }
  // Beside nine others it does without the pictures that the device settings show.
  const platform = new SamplePlatform();
  await platform.start(0, host, 0);
  return platform;
}

/** A fleet platform with one company, which checks passwords, sessions and permits as a real one does. */
export class SamplePlatform implements Platform {
  port = 0;
  readonly users = createUsers();
  readonly vehicles = createFleet();
  readonly records = createRecords(this.users, this.vehicles);
  readonly sessions = createSessions();
  readonly media = new MediaServer(this);
  readonly streams = new StreamServer();
  readonly uploads = new Uploads();
  readonly loginCodes = new Map<string, SampleUser>();
  /**
   * Sees every request before its reply goes out, by a service's path or a frame's code. A promise delays the reply,
   * false drops it.
   */
  onRequest: (name: string, body: Uint8Array) => unknown = () => true;

  private readonly server = createServer(serverOptions, (request, response) => {
    this.serve(request, response).catch(() => response.writeHead(400).end());
  });
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_BODY });

  constructor() {
    this.server.on("upgrade", (request, socket, head) => {
      if (request.url !== "/ws") socket.destroy();
      else this.sockets.handleUpgrade(request, socket, head, (client) => this.accept(client));
    });
  }

  async start(port: number, host: string, mediaPort: number) {
    await once(this.server.listen(port, host), "listening");
    this.port = (this.server.address() as AddressInfo).port;
    await this.media.start(mediaPort, host);
    await this.streams.start(host);
  }

  async close() {
    if (!this.server.listening) return;
    this.cut();
    this.media.close();
    this.streams.close();
    this.server.close();
    this.server.closeAllConnections();
    await once(this.server, "close");
  }

  /** Loses every connection to the command socket, without a goodbye. */
  cut() {
    for (const client of this.sockets.clients) client.terminate();
  }

  private accept(client: WebSocket) {
    const answer = commandSession(this);
    client.on("error", () => {});
    const take = async (data: Buffer) => {
      const { code, body } = resBuffer(data);
      if (code === undefined) return;
      const replies = answer(code, body);
      if ((await this.onRequest(String(code), body)) === false) return;
      for (const reply of replies) client.send(reply);
    };
    client.on("message", (data: Buffer) => take(data).catch(() => client.close()));
  }

  private async serve(request: IncomingMessage, response: ServerResponse) {
    // A page that another site embeds asks without the companion.
    response.setHeader("Access-Control-Allow-Origin", "*").setHeader("Access-Control-Allow-Headers", "*");
    if (request.method === "OPTIONS") return void response.end();
    const path = String(request.url).slice(1);
    const sent = await readBody(request);
    if (!sent) return void response.writeHead(413).end();
    const reply = await answerRequest(this, path, request.headers, sent);
    if ((await this.onRequest(path, sent)) === false) return;
    response.writeHead(reply?.status ?? 404, reply?.headers).end(reply?.body);
  }
}

/** Of a body that is too long nothing is kept. */
async function readBody(request: IncomingMessage): Promise<Buffer | undefined> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request) {
    length += chunk.length;
    if (length > LONGEST_BODY) chunks.length = 0;
    else chunks.push(chunk);
  }
  return length > LONGEST_BODY ? undefined : Buffer.concat(chunks);
}
