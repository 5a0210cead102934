import { spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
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

/** Video comes back on fixed ports, which each address has for itself. macOS has only the one. */
export const ownLoopbackAddress = () =>
  process.platform === "darwin" ? "127.0.0.1" : `127.${randomInt(1, 255)}.${randomInt(256)}.${randomInt(1, 255)}`;
