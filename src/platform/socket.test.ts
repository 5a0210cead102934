/*
 * Checks the session on the platform's socket and the remote recorder built on it, mostly against
 * fake connections and a fake clock. `fakeSockets` takes the network's place: a test emits what a
 * connection reports, moves the clock, then compares what was sent and how many connections were
 * opened. The numbers in `sent` are frame codes: 10000 is the login, 200 the heartbeat, 10008 a
 * setting. The last test runs the same session over real WebSockets against the sample platform.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { pant, resBuffer, sendBuffer } from "../protocol/platform/frame.ts";
import { QlcsErrorRequestSchema } from "../protocol/platform/gen/platform_pb.ts";
import { GetDeviceConfigByTextRequestSchema } from "../protocol/platform/gen/provisional_pb.ts";
import { codes, decodeMessage, encodeData, encodeLogin, encodeTextSend } from "../protocol/platform/messages.ts";
import { LOST } from "../protocol/recorder/ledger.ts";
import { startSamplePlatform } from "../sample/platform/platform.ts";
import { remoteRecorder } from "./remote.ts";
import { platformSocket, type SocketLike } from "./socket.ts";
import { fromWebSocket } from "./webSocket.ts";

/** Sockets as they are opened, with the codes that went out on each. A query counts by its text. */
function fakeSockets() {
  const opened: { url: string; sent: unknown[]; closed: boolean; emit(event: string, bytes?: Uint8Array): void }[] = [];
  const connect = (url: string): SocketLike => {
    const handlers: [string, (bytes: Uint8Array) => void][] = [];
    const socket = {
      url,
      sent: [] as unknown[],
      closed: false,
      // Handlers run synchronously, so a test can check the effects on the next line. Events
      // without a body pass an empty array.
      emit: (event: string, bytes = new Uint8Array()) => {
        for (const [name, handler] of handlers) if (name === event) handler(bytes);
      },
    };
    opened.push(socket);
    return {
      send: (bytes) => {
        const { code, body } = resBuffer(bytes);
        const isQuery = code === codes.queryText;
        socket.sent.push(isQuery ? decodeMessage(GetDeviceConfigByTextRequestSchema, body).configParam : code);
      },
      // Marks the connection and emits nothing, so a loss happens in a test just when the test
      // emits one.
      close: () => {
        socket.closed = true;
      },
      on: (event: string, handler: (bytes: Uint8Array) => void) => handlers.push([event, handler]),
    };
  };
  return { opened, connect };
}

const loginFrame = encodeLogin({ userName: "u", userPassword: "p" });
/**
 * The body is one protobuf field: tag 0x0a is field 1 with a length, then length 1 and 0x73, "s".
 * That is the session id the tests expect.
 */
const loginReply = sendBuffer(codes.logInReply, Uint8Array.of(0x0a, 1, 0x73));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("logs in first on every connection, and one heartbeat follows the current one", () => {
  const { opened, connect } = fakeSockets();
  const socket = platformSocket(connect);
  const sessions: unknown[] = [];
  const off = socket.on(codes.logInReply, ({ sessionId }) => sessions.push(sessionId));

  socket.open("ws://a/ws", loginFrame);
  // Nothing is connected yet, so this frame is dropped, not kept: 10058 is missing from `sent`
  // below.
  socket.send(pant(10058));
  opened[0]?.emit("open");
  // Three heartbeat periods pass without a beat, as the login reply starts the heartbeat, not the
  // opening.
  vi.advanceTimersByTime(9000);
  expect(opened[0]?.sent).toEqual([10000]);
  opened[0]?.emit("message", loginReply);
  // A second reply must replace the interval. Two running side by side would give four beats in
  // the next 6000 ms instead of two.
  opened[0]?.emit("message", loginReply);
  vi.advanceTimersByTime(6000);
  expect(opened[0]?.sent).toEqual([10000, 200, 200]);

  opened[0]?.emit("error");
  // The first error has already given the connection up, so this one is ignored; otherwise a
  // second retry would be scheduled.
  opened[0]?.emit("error");
  expect(socket.connected).toBe(false);
  vi.advanceTimersByTime(999);
  expect(opened).toHaveLength(1);
  vi.advanceTimersByTime(1);
  // This connection fails before it opens. That doesn't count as a refused login, so the pause
  // stays at 1000 ms.
  opened[1]?.emit("error");
  vi.advanceTimersByTime(1000);
  expect(opened).toHaveLength(3);
  opened[2]?.emit("open");
  vi.advanceTimersByTime(3000);
  // The beat comes before this connection's login reply: the interval begun at 9000 ms outlives
  // the loss and ticks at 18000, while this connection opened at 17000.
  expect(opened[2]?.sent).toEqual([10000, 200]);
  opened[2]?.emit("message", loginReply);
  // A late reply on a connection that was given up reaches no listener, so three sessions are
  // counted and not four.
  opened[0]?.emit("message", loginReply);
  expect(sessions).toEqual(["s", "s", "s"]);

  off();
  socket.open("ws://b/ws", loginFrame);
  expect(opened[2]?.closed).toBe(true);
  opened[3]?.emit("open");
  opened[3]?.emit("message", loginReply);
  opened[2]?.emit("error");
  // Unlike an error, an orderly close is final: it stops the heartbeat and schedules no retry, so
  // a minute later there is still no fifth connection.
  opened[3]?.emit("close");
  vi.advanceTimersByTime(60_000);
  expect(opened[3]?.sent).toEqual([10000]);
  expect(opened).toHaveLength(4);
  expect(sessions).toHaveLength(3);
});

test("damaged frames leave an error line, and the session goes on", () => {
  const { opened, connect } = fakeSockets();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const socket = platformSocket(connect);
  const replies: unknown[] = [];
  socket.on(codes.textReply, ({ configStr }) => replies.push(configStr));
  socket.open("ws://a/ws", loginFrame);
  opened[0]?.emit("open");
  // The second frame announces nine bytes and holds none. Its listener still runs, with the field
  // undefined.
  for (const bytes of [
    new Uint8Array(3),
    sendBuffer(20058, Uint8Array.of(0x0a, 9)),
    sendBuffer(99999, new Uint8Array(1e6)),
  ]) {
    opened[0]?.emit("message", bytes);
  }
  opened[0]?.emit("message", sendBuffer(20058, Uint8Array.of(0x0a, 1, 0x24)));
  expect(replies).toEqual([undefined, "$"]);
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

test("a remote recorder asks what it was asked before the login, once each and a second apart", () => {
  const { opened, connect } = fakeSockets();
  const answers: unknown[][] = [];
  const recorder = remoteRecorder({
    connect,
    url: "platform:8365",
    username: "u",
    password: "p",
    deviceId: () => "7",
    setSessionId: (id) => answers.push(["session", id]),
    callJSResult: (text) => answers.push([text]),
    callJSResult_Status: (...result) => answers.push(result),
    refused: (code) => answers.push(["refused", code]),
    askAgain: () => answers.push(["again"]),
  });
  const [socket] = opened;
  expect(socket?.url).toBe("wss://platform:8365/ws");
  socket?.emit("open");
  expect(recorder.getWsConnected()).toBe(true);
  for (const command of ["$A", "$B", "$C"]) recorder.getCmd(command);
  // Settings don't wait for the login as queries do: this one goes out at once, while the three
  // queries are held back.
  recorder.setCmd("$A,1");
  expect(socket?.sent).toEqual([10000, 10008]);

  socket?.emit("message", loginReply);
  recorder.getCmd("$D");
  expect(socket?.sent).toEqual([10000, 10008, "$A", "$D"]);
  vi.advanceTimersByTime(999);
  expect(socket?.sent).toHaveLength(4);
  vi.advanceTimersByTime(1);
  expect(socket?.sent).toEqual([10000, 10008, "$A", "$D", "$B"]);
  // "$C" is due 2000 ms after the login. Stopping at 2999 keeps the first heartbeat, due at 3000,
  // out of `sent`.
  vi.advanceTimersByTime(1999);
  expect(socket?.sent).toEqual([10000, 10008, "$A", "$D", "$B", "$C"]);

  for (const setting of ["$B,1", "$C,1"]) recorder.setCmd(setting);
  const result = (value: number) => sendBuffer(20009, Uint8Array.of(0x18, value));
  // Three settings await a result and get 3, an empty body that counts as success, and the refusal
  // 1009. The frame holding just a 9 can't be decoded and settles nothing.
  for (const bytes of [
    sendBuffer(20058, Uint8Array.of(0x0a, 1, 0x24)),
    result(3),
    pant(20009),
    sendBuffer(20009, Uint8Array.of(9)),
    refusal(codes.queryText, 10546),
    refusal(codes.setText, 1009),
  ]) {
    socket?.emit("message", bytes);
  }
  expect(answers).toEqual([["session", "s"], ["$"], ["Fail", 3], ["Success"], ["refused", 10546], ["Fail", 1009]]);

  recorder.setCmd("$D,1");
  recorder.setOtherCmd({ userName: "u", password: "digest", command: 1 }, 1);
  socket?.emit("message", result(0));
  // One of the two commands has its result by now; the cut settles the other with `LOST`.
  socket?.emit("error");
  expect(answers.slice(6)).toEqual([["Success"], ["Fail", LOST]]);
  vi.advanceTimersByTime(1000);
  opened[1]?.emit("open");
  opened[1]?.emit("message", loginReply);
  // A later login asks the caller to repeat its questions; the recorder doesn't resend them
  // itself.
  expect(answers.slice(8)).toEqual([["session", "s"], ["again"]]);
});

const refusal = (requestCmdId: number, errCode: number) =>
  encodeData(codes.error, { requestCmdId, errCode }, QlcsErrorRequestSchema);

test.each([
  ["", 1],
  ["code", 2],
])("a login of type %j that is refused is tried %i times, and whoever asks hears why", (loginType, tries) => {
  const { opened, connect } = fakeSockets();
  const refused = vi.fn();
  const { getCmd } = remoteRecorder({
    connect,
    url: "fleet:8337",
    username: "u",
    password: "p",
    loginType,
    deviceId: () => "7",
    setSessionId() {},
    callJSResult() {},
    callJSResult_Status() {},
    refused,
  });
  for (const round of [0, 1, 2]) {
    opened[round]?.emit("open");
    // With "code" the first refusal opens a second connection with the encrypted password, and
    // `refused` isn't called yet. The socket's own listener runs first and forgets the target,
    // then the new login sets it again.
    opened[round]?.emit("message", refusal(codes.logIn, 673));
    opened[round]?.emit("error");
    vi.advanceTimersByTime(60_000);
  }
  expect(opened).toHaveLength(tries);
  // The refusal is remembered, so a question asked long afterwards is answered with 673 at once.
  getCmd("$A");
  expect(refused.mock.calls).toEqual([[673], [673]]);
});

// Four logins lost within 3000 ms double the pause from 1000 to 8000. The fifth is accepted, which
// resets the count. After 4000 ms a loss no longer counts as a refusal, so the pause never grows.
test.each([
  ["to a platform that cuts the connection at once", 50, "error", [1000, 2000, 4000, 8000, 1000]],
  ["to a platform that has a fault", 50, "message", [1000, 2000, 4000, 8000, 1000]],
  ["that a slow line has lost on its way", 4000, "error", [1000, 1000, 1000, 1000, 1000]],
])("a login %s is repeated", (_, time, end, pauses) => {
  const { opened, connect } = fakeSockets();
  platformSocket(connect).open("ws://a/ws", loginFrame);
  const lose = (isAccepted: boolean) => {
    const { length } = opened;
    opened.at(-1)?.emit("open");
    if (isAccepted) opened.at(-1)?.emit("message", loginReply);
    vi.advanceTimersByTime(time);
    opened.at(-1)?.emit(end, refusal(codes.logIn, 10005));
    const start = Date.now();
    // Every expected pause is a multiple of 500, so these steps measure it exactly.
    while (opened.length === length) vi.advanceTimersByTime(500);
    return Date.now() - start;
  };
  expect([false, false, false, false, true].map(lose)).toEqual(pauses);
});

test("replies to thousands of queries at once all arrive, and a socket that is cut ten times comes back ten times", async () => {
  vi.useRealTimers();
  const platform = await startSamplePlatform();
  const [user] = platform.users;
  const [vehicle] = platform.vehicles;
  const socket = platformSocket((url) => fromWebSocket(new WebSocket(url) as never));
  const login = encodeLogin({ userName: user?.userName, userPassword: user?.password });
  // The listener stays after its promise has resolved; later logins call it without effect.
  const next = () => new Promise((resolve) => socket.on(codes.logInReply, resolve));
  const ask = (count: number) =>
    new Promise<void>((resolve) => {
      let left = count;
      const off = socket.on(codes.textReply, ({ configStr }) => {
        if (configStr === "$WEB3VERSION,TVK3.1.4;") left--;
        if (left) return;
        off();
        resolve();
      });
      const query = encodeTextSend({ deviceId: vehicle?.deviceId, configParam: "$WEB3VERSION" });
      for (let sent = 0; sent < count; sent++) socket.send(query);
    });

  let logins = 0;
  socket.on(codes.logInReply, () => logins++);
  const loggedIn = next();
  socket.open(`ws://127.0.0.1:${platform.port}/ws`, login);
  await loggedIn;
  await ask(5000);

  // Just the retry's timer is faked, so its pause can be skipped while the network and the
  // heartbeat run in real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  for (let cut = 1; cut <= 10; cut++) {
    // Listens before the cut, so that the reply to the new login can't be missed.
    const back = next();
    platform.cut();
    await vi.waitUntil(() => !socket.connected);
    vi.advanceTimersByTime(1000);
    await back;
    await ask(1);
    expect(logins).toBe(cut + 1);
  }
  // Closed before the platform, so that its shutdown isn't taken for a cut and followed by a
  // retry.
  socket.close();
  await platform.close();
});
