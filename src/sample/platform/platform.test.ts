/*
 * Checks how the sample platform behaves at its edges: replies that are held back or dropped,
 * bytes that can't be decoded, and a body over the limit. Each test starts a platform of its own
 * on local ports and sends real HTTP requests or socket messages to it.
 */
import { once } from "node:events";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { decodeReply, encodeLogin, encodeMessage } from "../../protocol/platform/messages.ts";
import { services } from "../../protocol/platform/services.ts";
import { startSamplePlatform } from "./platform.ts";

async function start() {
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  const post = (path: string, body: Uint8Array) =>
    fetch(`http://127.0.0.1:${platform.port}/${path}`, { method: "POST", body: body as BodyInit });
  return { platform, post, login: { userName: "manager", userPassword: platform.users[0]?.password } };
}

test("a test sees each request, and delays or drops its reply", async () => {
  const { platform, post, login } = await start();
  const seen: string[] = [];
  // The promise's executor runs at once, so open is already the resolver when the hook below is
  // set.
  let open = () => {};
  const gate = new Promise<void>((resolve) => {
    open = resolve;
  });
  // The name is recorded first, so the first request sees a length of 1 and waits for the gate,
  // and later ones get false.
  platform.onRequest = (name) => {
    seen.push(name);
    return seen.length > 1 ? false : gate;
  };
  const body = encodeMessage(services.Login.encode, login);
  const ends: string[] = [];
  const delayed = post("UserLogin", body).then(({ status }) => ends.push(`${status}`));
  // The second request must not overtake the first, or it would get the gate.
  await vi.waitUntil(() => seen.length === 1);
  const dropped = post("UserLogin", body).catch(() => ends.push("dropped"));
  await vi.waitUntil(() => seen.length === 2);
  expect(ends).toEqual([]);
  open();
  await delayed;
  expect(ends).toEqual(["200"]);
  // A dropped request gets no response and keeps its connection, so the fetch fails only when
  // closing the platform cuts it. Awaiting it earlier would hang.
  await platform.close();
  await dropped;
  expect(ends).toEqual(["200", "dropped"]);
});

test("damaged requests are refused, and the next one is served", async () => {
  const { platform, post, login } = await start();
  const noise = Uint8Array.of(0x0a, 0xff, 1);
  // The same bytes end in three ways: a message service refuses with 500, a JSON service fails to
  // parse them and falls to the server's 400, and an unknown path gets 404.
  expect((await post("UserLogin", noise)).status).toBe(500);
  expect((await post("api/v1/user/info", noise)).status).toBe(400);
  expect((await post("elsewhere", noise)).status).toBe(404);

  const socket = new WebSocket(`ws://127.0.0.1:${platform.port}/ws`);
  await once(socket, "open");
  const codes: unknown[] = [];
  socket.on("message", (bytes: Buffer) => codes.push(decodeReply(bytes).code));
  // Three messages go out but two replies are awaited, as bytes without a frame code are ignored.
  // The login goes last, so its reply shows that the socket outlived the damaged ones.
  for (const bytes of [noise, Uint8Array.of(0, 0, 0x27, 0x10, ...new Uint8Array(8), ...noise), encodeLogin(login)]) {
    socket.send(bytes);
  }
  await vi.waitUntil(() => codes.length === 2);
  expect(codes).toEqual([500, 20000]);
  socket.close();
});

test("a body that is longer than any photo is refused", async () => {
  const { post } = await start();
  // The limit is 0x2000000, or 33,554,432 bytes. The server reads the body to its end before it
  // answers, so the client gets a status and not a broken upload.
  expect((await post("UserLogin", new Uint8Array(40_000_000))).status).toBe(413);
});
