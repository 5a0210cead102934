/*
 * Carries out the plug-in's link and stream operations over a socket.io connection. Commands go
 * out as a "chat message" whose ioCode tells what is wanted; answers come back on one event for
 * the link, one for each live channel and one for playback. The operations share one connection
 * promise, so calls made before the library has loaded wait for it and go on in the order they
 * were made.
 */
import type { LinkEvent, Packet, Zanthe } from "../../phone/phone.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";

export const ioCode = {
  SUCCESS: 0,
  CONNECTED: 101,
  HEARTBEAT: 103,
  RECONNECTING: 104,
  STREAM: 105,
  STREAM_HISTORY: 106,
  RESPONSE: 200,
  CLOSE_STREAM: 205,
  CLOSE_STREAM_HISTORY: 206,
  CLOSE_STREAM_LISTEN: 207,
  BAD_REQUEST: 400,
  INTERNAL_SERVER_ERROR: 500,
  SERVER_ERRO: 501,
} as const;

interface StreamPacket {
  code: number;
  data: { channel: number; streamDataHex: string[]; loadType: number };
}

type Operations = Pick<
  Zanthe,
  | "clientConnect"
  | "clientSend"
  | "serverCreate"
  | "serverClose"
  | "dowloadVideoFile"
  | "dowloadVideoClose"
  | "serversAudioStop"
>;

/** A server in the local network that plays the recorder for test builds without the plug-in. */
export function connectLanTestServer(address: string): Operations {
  const connection = import("socket.io-client").then(({ io }) => {
    const socket = io(address);
    socket.on("connect", () => console.log("client --> server success: ", address));
    return socket;
  });
  const send = async (message: { ioCode: number; code?: number; text?: unknown }) =>
    (await connection).emit("chat message", message);
  /** A stream that is opened again has one listener, the new one. */
  const listen = async <T>(event: string, handler: (message: T) => void) =>
    (await connection).off(event).on(event, handler);
  const streamTo = (code: number, callback: (packet: Packet) => void) => (packet: StreamPacket) => {
    // Packets with another code on the same event are dropped. The hex pieces of the others are
    // joined, so ["00", "01"] arrives as the msg "0001".
    if (packet.code !== code) return;
    const { channel, streamDataHex, loadType } = packet.data;
    callback({ code: 200, channel, msg: streamDataHex.join(""), streamType: loadType });
  };

  return {
    clientConnect(_options, callback) {
      // The link is told as open at once, before the socket has connected. What is sent meanwhile
      // waits for the library, then in socket.io's own buffer.
      callback({ code: 0 });
      listen<LinkEvent>("chat message", callback);
    },
    clientSend: ({ code, text }) => send({ ioCode: ioCode.RESPONSE, code, text }),
    serverCreate({ port, channel }, callback) {
      // The listener comes first: both calls await the same promise and go on in call order, so no
      // packet can arrive before its handler.
      listen(`system message ${channel}`, streamTo(ioCode.STREAM, callback));
      send({
        ioCode: ioCode.RESPONSE,
        code: MessageId.LiveStreamRequest,
        text: { port, channel, type: 1, streamType: 1 },
      });
    },
    serverClose: () => send({ ioCode: ioCode.CLOSE_STREAM }),
    dowloadVideoFile(request, callback) {
      listen("system history message", streamTo(ioCode.STREAM_HISTORY, callback));
      send({ ioCode: ioCode.RESPONSE, code: MessageId.PlaybackRequest, text: request });
    },
    dowloadVideoClose: () => send({ ioCode: ioCode.CLOSE_STREAM_HISTORY }),
    serversAudioStop: () => send({ ioCode: ioCode.CLOSE_STREAM_LISTEN }),
  };
}
