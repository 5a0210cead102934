import { spawn } from "node:child_process";
import { once } from "node:events";
import { text } from "node:stream/consumers";
import { expect, inject, test } from "vitest";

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
