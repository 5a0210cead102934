import { spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";

/** Runs the built product on a free port, with an empty folder of files. */
export async function runProduct(settings: Record<string, string> = {}) {
  const files = mkdtempSync(join(tmpdir(), "files-"));
  const server = spawn(process.execPath, ["dist/server/start.js"], {
    env: { ...process.env, PORT: "0", RECORDER: "", FILES: files, ...settings },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = once(server, "exit");
  const stop = async () => {
    server.kill();
    await ended;
    rmSync(files, { recursive: true, force: true });
  };
  for await (const line of createInterface(server.stdout)) {
    const url = /^Open (http\S+)/.exec(line)?.[1];
    if (!url) continue;
    server.stdout.resume();
    return { url, files, stop };
  }
  await stop();
  throw new Error("The product didn't start");
}

const anyLoopbackAddress = () => `127.${randomInt(1, 255)}.${randomInt(256)}.${randomInt(1, 255)}`;

/** Whether there are loopback addresses besides 127.0.0.1. A Mac has none. */
export async function hasLoopbackAddresses() {
  const server = createServer().listen(0, anyLoopbackAddress());
  const isThere = await once(server, "listening").then(
    () => true,
    () => false,
  );
  server.close();
  return isThere;
}

/** Video comes back on fixed ports, which each address has for itself. */
export const ownLoopbackAddress = async () => ((await hasLoopbackAddresses()) ? anyLoopbackAddress() : "127.0.0.1");
