/*
 * Starts the built server with good and bad settings and sends it unusual requests. Bad settings
 * must end the process with status 1 and one line on stderr; requests must leave it answering.
 * Some tests use the shared product at the injected address, others start their own.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { connect } from "node:net";
import { text } from "node:stream/consumers";
import { expect, inject, test } from "vitest";
import { startProduct } from "../test/browser.ts";

// 70000 exceeds the highest port, 65535; the shared product's port is taken; and no folder can be
// made below the Node executable, which is a file.
test.each([
  ["RECORDER", () => "foo"],
  ["RECORDER", () => "192.168.161.1:70000"],
  ["PORT", () => "http"],
  ["PORT", () => new URL(inject("url")).port],
  ["FILES", () => `${process.execPath}/files`],
])("a bad %s ends the start with one clear line", async (name, value) => {
  const env = { ...process.env, PORT: "0", [name]: value() };
  const server = spawn(process.execPath, ["dist/server/start.js"], { env });
  const [said, [status]] = await Promise.all([text(server.stderr), once(server, "exit")]);
  expect(status).toBe(1);
  expect(said).toMatch(/^.+\n$/);
  expect(said).toContain(value());
});

test("blanks around an address or a port don't count", async () => {
  await startProduct({ RECORDER: "127.0.0.1:8640 ", PORT: " 0 " });
});

test("the cookies of other programs at this address keep nobody out", async () => {
  // Far above Node's default limit of 16 KiB for headers, so both servers need a higher one.
  const headers = { cookie: `other=${"x".repeat(700_000)}` };
  const page = await fetch(inject("url"), { headers });
  const [, platform] = /platform-\d+=([\d.:]+)/.exec(page.headers.get("set-cookie") ?? "") ?? [];
  expect([page.status, (await fetch(`http://${platform}/tiles/4/1/2.svg`, { headers })).status]).toEqual([200, 200]);
});

test("no request ends the product", async () => {
  const { url } = await startProduct();
  // The range ends before it begins. How this request ends doesn't matter, only that the last one
  // succeeds.
  await fetch(url, { headers: { Range: "bytes=9-1" } }).catch(() => {});

  const socket = connect(Number(new URL(url).port), "127.0.0.1");
  socket.write("GET /x HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n");
  expect(String(await once(socket, "data"))).toContain("404");
  // Sends a reset instead of a normal close, which can raise an error on the server's socket.
  socket.resetAndDestroy();

  expect((await fetch(url)).status).toBe(200);
});
