import { once } from "node:events";
import { mkdtempSync } from "node:fs";
import { rm } from "node:fs/promises";
import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished, vi } from "vitest";
import { WebSocket } from "ws";
import { attachCompanion } from "../src/companion/companion.ts";
import { Files } from "../src/companion/files.ts";
import { companionPath } from "../src/protocol/companion.ts";
import { startSampleRecorder } from "../src/sample/recorder/recorder.ts";

/** Waits for the event, not for a time. */
export const until = <T>(condition: () => T) => vi.waitUntil(condition, { interval: 2 });

/** A companion with a sample recorder behind it, and a page that it served; all end with the test. */
export async function startCompanion(servePage: RequestListener = (_, response) => response.end("a page")) {
  const recorder = await startSampleRecorder();
  const home = mkdtempSync(join(tmpdir(), "companion-"));
  const folder = join(home, "files");
  const files = new Files(folder);
  const sockets = new Set<WebSocket>();
  let server: Server;
  let port = 0;

  /** Again on the same port after `stop`. */
  const start = async () => {
    server = createServer(servePage);
    attachCompanion(server, {
      recorder: { host: "127.0.0.1", port: recorder.port },
      files,
      bluetooth: "00:11:22:33:44:55,66:77:88:99:AA:BB",
      retryDelay: 5,
    });
    server.listen(port, "127.0.0.1");
    await once(server, "listening");
    port = (server.address() as AddressInfo).port;
  };
  const stop = async () => {
    if (!server.listening) return;
    server.close();
    server.closeAllConnections();
    for (const socket of sockets) socket.terminate();
    await once(server, "close");
  };

  await start();
  const origin = `http://localhost:${port}`;
  const page = await openPage(origin, sockets);
  onTestFinished(async () => {
    page.isOpen = false;
    await stop();
    await recorder.stop();
    await endLinks([...sockets].some(({ url }) => url.endsWith(companionPath)));
    vi.unstubAllGlobals();
    await rm(home, { recursive: true, maxRetries: 10 }); // Windows keeps a folder while a file in it is still open
  });
  return { recorder, files, folder, origin, page, start, stop };
}

/** A page's link tries to come back for as long as the page lives: it gets a socket that never opens. */
async function endLinks(isLinked: boolean) {
  let isEnded = !isLinked;
  vi.stubGlobal(
    "WebSocket",
    class {
      constructor() {
        isEnded = true;
      }
    },
  );
  await until(() => isEnded);
}

/** Gives the page's code what it finds in a browser. */
async function openPage(origin: string, sockets: Set<WebSocket>) {
  const page = { isOpen: true, cookie: "", downloads: [] as string[] };
  const send = globalThis.fetch;
  vi.stubGlobal("location", { origin });
  vi.stubGlobal("fetch", async (address: string | URL, init: RequestInit = {}) => {
    const url = new URL(address, origin);
    if (url.origin !== origin) return send(url, init);
    const reply = await send(url, { ...init, headers: { ...init.headers, origin, cookie: page.cookie } });
    page.cookie = reply.headers.get("set-cookie")?.split(";")[0] ?? page.cookie;
    return reply;
  });
  vi.stubGlobal(
    "WebSocket",
    class extends WebSocket {
      constructor(url: string) {
        super(url, { headers: { origin, cookie: page.cookie } });
        this.on("error", () => {});
        sockets.add(this);
      }
    },
  );
  vi.stubGlobal("document", {
    createElement: () => ({
      click(this: { href: string }) {
        page.downloads.push(this.href);
      },
    }),
  });
  await fetch("/");
  return page;
}
