import type { ControlCommand, HostCallbacks } from "../protocol/host.ts";
import { securePort } from "../protocol/platform/address.ts";
import { codes, encodeLogin } from "../protocol/platform/messages.ts";
import { recorderBehind } from "./recorder.ts";
import { platformSocket, type SocketLike } from "./socket.ts";

interface Options extends Pick<HostCallbacks, "callJSResult" | "callJSResult_Status"> {
  connect(url: string): SocketLike;
  /** The platform's host and port. */
  url: string;
  username: string;
  password: string;
  /** "code" after a login by a one-time code. */
  loginType?: string;
  /** Read for every command, as the device tool can change it. */
  deviceId(): string;
  setSessionId(sessionId: string): void;
  /** The connection is a new one: no answer comes to what was asked before it was opened. */
  askAgain?(openedAt: number): void;
  /** The platform won't pass on a question, or lets nobody in: no answer will come. */
  refused?(errCode: number): void;
}

/** A vehicle's recorder behind the platform, with the commands and answers that it has over Wi-Fi. */
export function remoteRecorder(options: Options) {
  const socket = platformSocket(options.connect);
  const recorder = recorderBehind(socket, options.deviceId).talk({
    text: options.callJSResult,
    result: options.callJSResult_Status,
  });
  /** Queries from before the first login. */
  const waiting: string[] = [];
  let loggedIn = false;
  /** Why the platform lets nobody in. */
  let refusal: number | undefined;
  const atLogin = new Set<() => void>();

  socket.on(codes.logInReply, ({ sessionId }) => {
    refusal = undefined;
    if (sessionId) options.setSessionId(sessionId);
    if (loggedIn) return options.askAgain?.(socket.openedAt);
    loggedIn = true;
    for (const run of atLogin) run();
    atLogin.clear();
    const [first, ...later] = waiting.splice(0);
    if (first) recorder.query(first);
    for (const [index, command] of later.entries()) setTimeout(recorder.query, (index + 1) * 1000, command);
  });

  const { username: userName, password } = options;
  const address = `${securePort(options.url) ? "wss" : "ws"}://${options.url}/ws`;
  // Who has logged in by a one-time code has an encrypted password, which is refused as a typed one.
  let otherLogin = options.loginType === "code" ? encodeLogin({ userName, encryptedPwd: password }) : undefined;
  socket.on(codes.error, ({ requestCmdId, errCode }) => {
    console.warn("The platform refused request", requestCmdId, "with", errCode);
    if (requestCmdId === codes.logIn && otherLogin) {
      socket.open(address, otherLogin);
      otherLogin = undefined;
    } else if (requestCmdId !== codes.setText && requestCmdId !== codes.control) {
      if (requestCmdId === codes.logIn) refusal = errCode;
      options.refused?.(errCode ?? 0);
    }
  });
  socket.open(address, encodeLogin({ userName, userPassword: password }));

  return {
    getWsConnected: () => socket.connected,
    /** `run` hears of the first login, unless the returned function takes it back. Undefined once that has been. */
    onLogin(run: () => void) {
      if (loggedIn) return;
      atLogin.add(run);
      return () => void atLogin.delete(run);
    },
    getCmd(command: string) {
      if (loggedIn) recorder.query(command);
      else waiting.push(command);
      if (refusal) options.refused?.(refusal);
    },
    setCmd: (command: string, textMark: number[] = []) => recorder.set(command, textMark),
    /** 1: fuel and power cut-off. */
    setOtherCmd(command: ControlCommand, eventId: number) {
      if (eventId === 1) recorder.control(command);
    },
  };
}
