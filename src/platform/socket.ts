import type { MessageShape } from "@bufbuild/protobuf";
import { FAULTS } from "../protocol/platform/errorMessage.ts";
import { codes, decodeReply, type Fields, gobalPant, type replies } from "../protocol/platform/messages.ts";

/** What a phone's socket and a browser's have in common. An "error" is a connection that failed or was cut. */
export interface SocketLike {
  send(bytes: Uint8Array): void;
  close(): void;
  on(event: "open" | "close" | "error", handler: () => void): unknown;
  on(event: "message", handler: (bytes: Uint8Array) => void): unknown;
}

type ReplyCode = keyof typeof replies;
/** A body that can't be decoded has none of the fields. */
type Body<Code extends ReplyCode> = Partial<Fields<MessageShape<(typeof replies)[Code]>>>;

export interface PlatformSocket {
  readonly connected: boolean;
  /** When the last connection was opened. */
  readonly openedAt: number;
  /**
   * Replaces an open connection. The login frame goes first on every connection, each new one included. Once it has been
   * refused nothing is opened any more: wrong passwords lock an account.
   */
  open(url: string, loginFrame: Uint8Array): void;
  /** Replaces an open connection by a new one to the same server: what the old one still owes never comes. */
  renew(): void;
  /** Without a connection the frame is dropped. */
  send(frame: Uint8Array): void;
  close(): void;
  /** `run` hears whenever a connection has ended: what it owes never comes. */
  onEnd(run: () => void): void;
  /** Listeners stay through every reconnection, until the returned function is called. */
  on<Code extends ReplyCode>(code: Code, handler: (body: Body<Code>) => void): () => void;
}

const HEARTBEAT = 3000;
/** A connection that is cut sooner after its login, in ms, may have been refused: some platforms give no other answer. */
const PROMPT = 3000;
/** Between two tries, in ms: when a platform comes back, nobody has to wait for longer. */
const LONGEST_PAUSE = 30_000;

/** Reads frames, and hands each to those who listen for its code. `take` gives the code. */
export function frameListeners() {
  const listeners: { code: number; handler: (body: object) => void }[] = [];

  const on: PlatformSocket["on"] = (code, handler) => {
    const listener = { code, handler };
    listeners.push(listener);
    return () => {
      const index = listeners.indexOf(listener);
      if (index >= 0) listeners.splice(index, 1);
    };
  };
  function take(bytes: Uint8Array) {
    const { code, body, fault } = decodeReply(bytes);
    if (fault) console.error(`Platform frame ${code ?? ""}: ${fault}`);
    for (const listener of [...listeners]) if (listener.code === code) listener.handler(body);
    return code;
  }
  return { on, take };
}

/** After how many ms a lost connection is opened again; without a time it stays lost. */
export type Retry = (loss: "cut" | "closed") => number | undefined;
const whenCut: Retry = (loss) => (loss === "cut" ? 1000 : undefined);

/** A session on the platform's command socket, which comes back when the connection is cut. */
export function platformSocket(connect: (url: string) => SocketLike, retryAfter = whenCut): PlatformSocket {
  const { on, take } = frameListeners();
  let target: [url: string, loginFrame: Uint8Array] | undefined;
  /** Logins in a row that may have been refused. */
  let refusals = 0;
  let socket: SocketLike | undefined;
  let connected = false;
  let openedAt = 0;
  const atEnd: (() => void)[] = [];
  let heartbeat: ReturnType<typeof setInterval> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  /** Gives the connection up, and opens it again after a pause. */
  let drop = () => {};

  function dial(url: string, loginFrame: Uint8Array) {
    let own: SocketLike;
    try {
      own = connect(url);
    } catch (failure) {
      console.error("The platform socket can't be opened", failure);
      return;
    }
    socket = own;
    // A connection that was replaced or given up may still report.
    const whileInUse =
      <Args extends unknown[]>(handler: (...args: Args) => void) =>
      (...args: Args) => {
        if (socket === own) handler(...args);
      };
    const start = () => {
      connected = true;
      openedAt = performance.now();
      own.send(loginFrame);
    };
    const lost = (loss: "cut" | "closed") => () => {
      const delay = target && retryAfter(loss);
      if (delay === undefined) return self.close();
      refusals = connected && performance.now() - openedAt < PROMPT ? refusals + 1 : 0;
      release();
      own.close();
      const pause = Math.min(delay * 2 ** Math.max(refusals - 1, 0), LONGEST_PAUSE);
      retry = setTimeout(dial, pause, url, loginFrame);
    };
    drop = whileInUse(lost("cut"));
    own.on("open", whileInUse(start));
    own.on("message", whileInUse(take));
    own.on("close", whileInUse(lost("closed")));
    own.on("error", drop);
  }

  function release() {
    socket = undefined;
    if (!connected) return;
    connected = false;
    for (const run of atEnd) run();
  }

  on(codes.logInReply, ({ sessionId }) => {
    if (sessionId) refusals = 0;
    clearInterval(heartbeat);
    heartbeat = setInterval(() => self.send(gobalPant()), HEARTBEAT);
  });
  on(codes.error, ({ requestCmdId, errCode = 0 }) => {
    if (requestCmdId !== codes.logIn) return;
    if (FAULTS.includes(errCode)) drop();
    else target = undefined;
  });

  const self: PlatformSocket = {
    get connected() {
      return connected;
    },
    get openedAt() {
      return openedAt;
    },
    open(url, loginFrame) {
      self.close();
      target = [url, loginFrame];
      refusals = 0;
      dial(url, loginFrame);
    },
    renew() {
      if (connected && target) self.open(...target);
    },
    send(frame) {
      if (connected) socket?.send(frame);
    },
    close() {
      clearInterval(heartbeat);
      clearTimeout(retry);
      const old = socket;
      release();
      old?.close();
    },
    onEnd: (run) => atEnd.push(run),
    on,
  };
  return self;
}
