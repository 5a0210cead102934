import { fromWebSocket } from "../../platform/webSocket.ts";
import { pant } from "../../protocol/platform/frame.ts";
import {
  ACKNOWLEDGEMENT,
  getBodyVideo,
  mediaAddress,
  ONE_PICTURE,
  type PreviewRequest,
  SUB_STREAM,
  setBodyQLMediaServer,
} from "../../protocol/platform/media.ts";
import { codes, decodeVideoLiveMessage } from "../../protocol/platform/messages.ts";
import { getQueryString } from "../startQuery.ts";
import { useCarStore } from "../stores.ts";

/** From the end of a live stream to the next try, in ms. */
const PAUSE = 2000;
/** How long a live stream may be silent: no connection ends by itself when the network has gone. */
const PATIENCE = 15_000;

/** One packet of a live stream, as hex text; `nChn` counts from 0. */
export interface MediaPacket {
  StreamData: string;
  nType: number;
  nChn: number;
}

export interface MediaOptions {
  /** The text that decides between TLS and plain (see `mediaAddress`); the platform's address when left out. */
  tested?: string;
  /** The port without TLS, in place of the one that the start query names. */
  plainPort?: string;
  /** Fields of the request that differ from the usual ones. */
  request?: PreviewRequest;
  /** There is no media server to ask, or the link to it broke. */
  failed?(): void;
}

/** Gives the function that closes the socket; nothing is reported after it. */
function openSocket(
  usual: PreviewRequest,
  { tested = getQueryString("url") ?? "", plainPort, request, failed, closed }: MediaOptions & { closed?(): void },
  take: (bytes: Uint8Array, send: (bytes: Uint8Array) => void) => void,
): () => void {
  const [host = "", port = ""] = getQueryString("videoUrl")?.split(":") ?? [];
  const address = mediaAddress(`${host}:${plainPort ?? port}`, tested);
  if (!address || !URL.canParse(address)) {
    const timer = setTimeout(() => failed?.());
    return () => clearTimeout(timer);
  }
  const socket = fromWebSocket(new WebSocket(address));
  const listeners = [
    socket.on("open", () =>
      socket.send(setBodyQLMediaServer(codes.preview, { ...usual, ...request } as PreviewRequest)),
    ),
    socket.on("message", (bytes: Uint8Array) => take(bytes, socket.send)),
    socket.on("error", () => failed?.()),
    socket.on("close", () => closed?.()),
  ];
  return () => {
    for (const leave of listeners) leave();
    socket.close();
  };
}

/**
 * The sub stream of a channel, counted from 0, through the platform. Until the returned function is called, a stream
 * that has ended or is silent is asked for again.
 */
export function openLiveSocket(
  nChn: number,
  take: (packet: MediaPacket) => void,
  options: Omit<MediaOptions, "failed"> = {},
) {
  const request = {
    strDeviceID: getQueryString("deviceId"),
    nChn,
    nStream: SUB_STREAM,
    userData: Number(getQueryString("userData")) || 0,
    RecvDataType: 0,
    sessionId: getQueryString("sessionId"),
  };
  let closeSocket: () => void;
  let timer: ReturnType<typeof setTimeout>;

  function ask() {
    askAgainIn(PATIENCE);
    const ended = () => askAgainIn(PAUSE);
    closeSocket = openSocket(request, { ...options, failed: ended, closed: ended }, (bytes, send) => {
      askAgainIn(PATIENCE);
      const { body, fault } = decodeVideoLiveMessage(bytes);
      if (fault) return;
      take(body as MediaPacket);
      send(pant(ACKNOWLEDGEMENT));
    });
  }
  function askAgainIn(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(() => {
      // Nobody would see it.
      if (document.hidden) return askAgainIn(PAUSE);
      closeSocket();
      // A platform that has started anew knows only the session with which the tool has logged in since.
      request.sessionId = useCarStore().sessionId || request.sessionId;
      ask();
    }, ms);
  }
  ask();
  return () => {
    clearTimeout(timer);
    closeSocket();
  };
}

/**
 * One picture of a channel, counted from 1, through the platform. For each frame `take` gets the picture's address,
 * "" when none could be taken, or null when the frame holds no media. The returned function closes the socket.
 */
export function openPictureSocket(nChn: number, take: (picture: string | null) => void, options: MediaOptions = {}) {
  const { deviceId, sessionId } = useCarStore();
  const request = { strDeviceID: deviceId, nChn, nStream: ONE_PICTURE, userData: 0, RecvDataType: 0, sessionId };
  return openSocket(request, options, (bytes) => {
    const { StreamData } = getBodyVideo(bytes);
    take(StreamData === undefined ? null : StreamData && `data:image/png;base64,${StreamData}`);
  });
}
