import { once } from "node:events";
import { chmodSync, existsSync, mkdirSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo, Server as AnyServer } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import sirv from "sirv";
import { attachCompanion } from "./companion/companion.ts";
import { Files, OWN } from "./companion/files.ts";
import { serverOptions } from "./protocol/serverOptions.ts";
import { startSamplePlatform } from "./sample/platform/platform.ts";
import { nearbyDevices } from "./sample/recorder/commands/bluetooth.ts";
import { startSampleRecorder } from "./sample/recorder/recorder.ts";
import { leaveOut } from "./sample/recorder/vehicle.ts";

// "set PORT=8081 && npm start", as people type it on Windows, leaves a blank behind the value.
const PORT = process.env.PORT?.trim() ?? "8080";
const RECORDER = process.env.RECORDER?.trim();
const BLUETOOTH = process.env.BLUETOOTH || (RECORDER ? "" : nearbyDevices.join(","));
/** A slow line to try: how late the samples answer, in ms. */
const DELAY = Number(process.env.DELAY) || 0;
/** 5: the sample recorders ignore every fifth question. */
const LEAVE_OUT = Number(process.env.LEAVE_OUT) || 0;
const GIVEN_FILES = process.env.FILES?.trim();
const FILES = GIVEN_FILES || join(homedir(), "recorder-files");

/** Where the sample platform is, so that logins which the pages remember stay right; any other port when it is taken. */
const PLATFORM_PORT = 8337;

/** Puts companion and samples behind a server of pages; says which recorder and which platform answer. */
export async function attach(server: AnyServer): Promise<{ recorder: string; platform: string }> {
  if (GIVEN_FILES) openFolder(FILES);
  else if (existsSync(FILES)) chmodSync(FILES, OWN); // an earlier version may have left it open
  const recorder = RECORDER ? readAddress(RECORDER) : { host: "127.0.0.1", port: await startRecorder() };
  const platform = await startSamplePlatform({ port: PLATFORM_PORT }).catch(() => startSamplePlatform());
  if (DELAY) platform.onRequest = () => setTimeout(DELAY);
  if (LEAVE_OUT) for (const vehicle of platform.vehicles) leaveOut(vehicle.recorder, LEAVE_OUT);
  const address = `127.0.0.1:${platform.port}`;
  const [user] = platform.users;
  const vehicle = platform.vehicles.find(({ online }) => online);
  // The login page finds its first server here.
  (server as Server).prependListener("request", ({ socket }, response) => {
    response.appendHeader("Set-Cookie", `platform-${socket.localPort}=${address}; Path=/; SameSite=Strict`);
  });
  attachCompanion(server as Server, { recorder, files: new Files(FILES), bluetooth: BLUETOOTH });
  return {
    recorder: RECORDER ? `the recorder at ${RECORDER}` : "the sample recorder",
    platform: `Sample platform: ${address}, user ${user?.userName}, password ${user?.password}, vehicle ${vehicle?.deviceName}`,
  };
}

async function startRecorder(): Promise<number> {
  const recorder = await startSampleRecorder();
  recorder.delay = DELAY;
  if (LEAVE_OUT) leaveOut(recorder.vehicle, LEAVE_OUT);
  return recorder.port;
}

async function start() {
  const port = Number(PORT);
  if (!/^\d+$/.test(PORT) || port > 65_535) throw new Error(`PORT=${PORT} is no port: give a number up to 65535.`);
  // "dev" looks for a file when it is asked for: another start may have built the pages anew.
  const pages = sirv(fileURLToPath(new URL("../client", import.meta.url)), { etag: true, dev: true });
  const server = createServer(serverOptions, pages);
  const { recorder, platform } = await attach(server);
  server.listen(port, "127.0.0.1");
  await once(server, "listening").catch(({ code, message }) => {
    throw new Error(code === "EADDRINUSE" ? `Port ${port} is taken: choose another one, as in PORT=8081.` : message);
  });
  // Not "localhost": on Windows browsers look for that at ::1 first, and wait there with each new connection.
  console.log(`Open http://127.0.0.1:${(server.address() as AddressInfo).port}/ (with ${recorder})\n${platform}`);
}

function openFolder(path: string) {
  try {
    mkdirSync(path, { recursive: true, mode: OWN });
  } catch (error) {
    throw new Error(`FILES=${path} can't be a folder: ${(error as Error).message}`);
  }
}

function readAddress(text: string): { host: string; port: number } {
  const [, host = "", port] = /^([\w.-]+|\[[\da-f:]+\]):([1-9]\d{0,4})$/i.exec(text) ?? [];
  if (!host || Number(port) > 65_535) {
    throw new Error(`RECORDER=${text} is no address: give host and port, as in RECORDER=192.168.161.1:8640.`);
  }
  return { host: host.replace(/[[\]]/g, ""), port: Number(port) };
}

// The development server loads this file too, for "attach".
if (import.meta.env.PROD) {
  start().catch((error: Error) => {
    console.error(error.message);
    process.exit(1);
  });
}
