import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { WebSocketServer } from "ws";
import { readVideoFormat, splitUnits } from "../../../protocol/recorder/videoFormat.ts";
import { serverOptions } from "../../../protocol/serverOptions.ts";
import { mainStream, subStream } from "../../recorder/clip.ts";
import { hum } from "../../recorder/stream.ts";
import { sendFlv } from "./flv.ts";

export type StreamKind = "video" | "listening" | "talk" | "playback";

interface Order {
  userName: string;
  deviceId: string;
  channel: number;
  kind: StreamKind;
  isH265: boolean;
}

interface Stream extends Order {
  /** Who knows it may play the stream. */
  sid: string;
  /** The way to end each connection. */
  viewers: Set<() => unknown>;
}

const LONGEST_OFFER = 100_000;

const nameOf = ({ deviceId, channel, kind }: Order) => `${deviceId}_${channel}_${kind}`;

function sourceOf({ kind, isH265 }: Order) {
  const { pictures } = isH265 ? mainStream : subStream;
  const hasPictures = kind === "video" || kind === "playback";
  return {
    pictures: hasPictures ? pictures.map(({ data, isKey }) => ({ units: splitUnits(data), isKey })) : [],
    sound: kind === "video" ? undefined : hum,
  };
}

/** A camera's note of the time: the key frames of the short clip would be the same again and again, as no camera's are. */
const timeNote = (isH265: boolean) =>
  Buffer.from(`${isH265 ? "\x4e\x01" : "\x06"}\x05\x18${new Date().toISOString()}\x80`, "latin1");

/** The online application's media server: WebRTC, and FLV over a WebSocket. It sends to this computer only. */
export class StreamServer {
  port = 0;
  private streams: Stream[] = [];
  private voiceBytes = 0;
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 });
  private readonly server = createServer(serverOptions, async (request, response) => {
    const reply = request.url === "/status" ? this.status() : await this.answer(request).catch(() => ({ code: -1 }));
    response.writeHead(200, { "access-control-allow-origin": "*", "content-type": "application/json" });
    response.end(JSON.stringify(reply));
  });

  async start(host: string) {
    this.server.on("upgrade", (request, socket, head) => {
      const stream = this.find(request);
      const source = stream && sourceOf(stream);
      const format = stream && readVideoFormat(source?.pictures[0]?.units ?? [], stream.isH265);
      if (!source || !format) return socket.destroy();
      this.sockets.handleUpgrade(request, socket, head, (client) => {
        const end = () => client.terminate();
        stream.viewers.add(end);
        client.once("close", () => stream.viewers.delete(end));
        const { isH265 } = stream;
        const note = () => timeNote(isH265);
        sendFlv(client, { ...source, isH265, isNamed: isH265, description: format.description, note });
      });
    });
    await once(this.server.listen(0, host), "listening");
    this.port = (this.server.address() as AddressInfo).port;
  }

  close() {
    this.stop(() => true);
    this.server.close();
    this.server.closeAllConnections();
  }

  /** Starts a stream, unless this user has it already, and gives its addresses. */
  open(order: Order) {
    let stream = this.streams.find((known) => known.userName === order.userName && nameOf(known) === nameOf(order));
    if (!stream) {
      stream = { ...order, sid: randomUUID(), viewers: new Set() };
      this.streams.push(stream);
    }
    const query = `app=rtp&stream=${nameOf(stream)}&sid=${stream.sid}`;
    return {
      playUrl: `http://127.0.0.1:${this.port}/webrtc?${query}&type=play`,
      // This computer too, but not spelled so that a page takes it for a desktop program that collects the voice.
      pushUrl: `http://127.1:${this.port}/webrtc?${query}&type=push`,
      flvUrl: `ws://127.0.0.1:${this.port}/rtp/${nameOf(stream)}.live.flv?sid=${stream.sid}`,
    };
  }

  stop(isMeant: (order: Order) => boolean) {
    for (const { viewers } of this.streams.filter(isMeant)) for (const end of viewers) end();
    this.streams = this.streams.filter((stream) => !isMeant(stream));
  }

  /** What is open, and how much voice has come from microphones. */
  status() {
    const viewers = this.streams.reduce((sum, stream) => sum + stream.viewers.size, 0);
    return { streams: this.streams.map(nameOf), viewers, voiceBytes: this.voiceBytes };
  }

  private find({ url = "" }: IncomingMessage) {
    const sid = new URLSearchParams(url.split("?")[1]).get("sid");
    return this.streams.find((stream) => stream.sid === sid);
  }

  private async answer(request: IncomingMessage) {
    const stream = this.find(request);
    if (!stream || !(Number(request.headers["content-length"]) < LONGEST_OFFER)) throw new Error("Refused");
    const [offer, { answerOffer }] = await Promise.all([text(request), import("./webrtc.ts")]);
    const { pictures, sound } = sourceOf(stream);
    let end = async () => {};
    const { sdp, close } = await answerOffer(offer, {
      // H.265 isn't sent this way: the page gets a stream that never shows a picture.
      pictures: stream.isH265 || pictures.length === 0 ? undefined : pictures.map(({ units }) => units),
      sound,
      onVoice: ({ length }) => {
        this.voiceBytes += length;
      },
      onClose: () => stream.viewers.delete(end),
    });
    end = close;
    stream.viewers.add(end);
    // It may have been stopped meanwhile.
    if (!this.streams.includes(stream)) await close();
    return { code: 0, sdp };
  }
}
