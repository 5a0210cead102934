/*
 * Plays the recorder's side of the protocol over TCP. A link's bytes become messages in `accept`,
 * which logs them in `received` and passes them to `take`; `answer` then asks the vehicle for
 * texts, settings and files or opens a stream on a second socket. Frames leave through `send`, one
 * queue for the links together. Streams are tied to the link that asked for them and end with it.
 * Call `start` before use; `stop` and `start` can follow each other on the same port.
 */
import { once } from "node:events";
import { type AddressInfo, createServer, isIP, type Server, type Socket } from "node:net";
import { setImmediate as nextTurn } from "node:timers/promises";
import { type FrameMessage, FrameReader, packFrames } from "../../protocol/recorder/frame.ts";
import { iconv } from "../../protocol/recorder/gbk.ts";
import { encode1205 } from "../../protocol/recorder/reply.ts";
import { decode9101, decode9205, MessageId, PICTURES_AND_SOUND } from "../../protocol/recorder/requests.ts";
import { DOWNLOAD, decode8f07, decode9201, encode0f07 } from "../../protocol/recorder/transfer.ts";
import { mainStream, subStream } from "./clip.ts";
import { clipOf, countPictures, findRecordings } from "./recordings.ts";
import { snapshots } from "./snapshots.ts";
import { type StreamOrder, sendStream } from "./stream.ts";
import { createSampleVehicle } from "./vehicle.ts";

/** Times real time. */
export const DOWNLOAD_SPEED = 100;
const SOUND = 3;
const REPORT_TIME = 4000;

export interface Received {
  messageID: number;
  body: Uint8Array;
  text: string;
}

export async function startSampleRecorder({ port = 0, host = "127.0.0.1" } = {}): Promise<SampleRecorder> {
  const recorder = new SampleRecorder(host, port);
  await recorder.start();
  return recorder;
}

/** A recorder that answers over TCP as a real one does. */
export class SampleRecorder {
  port: number;
  readonly host: string;
  readonly vehicle = createSampleVehicle();
  /** Every message so far. */
  readonly received: Received[] = [];
  /** The channel of each stream that is open now. */
  readonly streaming: number[] = [];
  /** Hears everything and answers nothing. */
  silent = false;
  /** How late it answers, in ms. */
  delay = 0;
  downloadSpeed = DOWNLOAD_SPEED;
  /** The pieces in which a frame goes out. Tests split, damage and lose frames here. */
  line: (frame: Uint8Array) => Uint8Array[] = (frame) => [frame];

  private server?: Server;
  /** The links, each with the streams that it asked for. */
  private readonly links = new Map<Socket, Set<Socket>>();
  /**
   * The end of the send queue. A new frame waits for the ones before it, so pieces of two frames
   * never mix.
   */
  private sending: Promise<void> = Promise.resolve();
  /** The fragments of a parameter file that is on its way in. */
  private file: Uint8Array[] = [];

  constructor(host: string, port: number) {
    this.host = host;
    this.port = port;
  }

  /** Again on the same port after `stop`. */
  async start() {
    // Without `noDelay` the system might gather small pieces into one packet, and tests that split
    // frames could lose the splits.
    this.server = createServer({ noDelay: true }, (link) => this.accept(link));
    // Doesn't keep the process alive, and stops when this server closes, so a restart after `stop`
    // runs one timer.
    const reporting = setInterval(() => {
      if (!this.silent) for (const report of this.vehicle.reports()) this.say(report);
    }, REPORT_TIME).unref();
    this.server.once("close", () => clearInterval(reporting));
    this.server.listen(this.port, this.host);
    await once(this.server, "listening");
    // Kept for the next `start`, which then takes the same port even if 0 was asked for at first.
    this.port = (this.server.address() as AddressInfo).port;
  }

  /** Vanishes, as when the vehicle's power is cut. */
  async stop() {
    const { server } = this;
    if (!server?.listening) return;
    // The order matters: no new link can come in after this, and the server reports its close once
    // the open links are gone, which `cut` sees to.
    server.close();
    this.cut();
    await once(server, "close");
  }

  /** Ends the links; the recorder takes new ones. */
  cut() {
    for (const link of this.links.keys()) link.destroy();
  }

  /** Sends a text that nobody asked for. */
  say(text: string) {
    // `silent` doesn't hold this back; the timer in `start` looks at it first.
    for (const link of this.links.keys()) this.send(link, MessageId.TextReply, iconv.encode(text));
  }

  private accept(link: Socket) {
    const reader = new FrameReader();
    const streams = new Set<Socket>();
    this.links.set(link, streams);
    link.on("data", (bytes) => {
      for (const message of reader.feed(bytes)) {
        const { messageID, messageBody: body } = message;
        // Logged before any delay or silence, so a test can see that a message came in.
        this.received.push({ messageID, body, text: iconv.decode(body) });
        if (this.delay) setTimeout(() => this.take(link, message), this.delay);
        else this.take(link, message);
      }
    });
    link.on("error", () => {});
    link.once("close", () => {
      this.links.delete(link);
      for (const stream of streams) stream.destroy();
    });
  }

  private take(link: Socket, message: FrameMessage) {
    try {
      if (!this.silent) this.answer(link, message);
    } catch {
      // A request that makes no sense gets no answer.
    }
  }

  private answer(link: Socket, message: FrameMessage) {
    const { messageID, messageBody: body, sequenceNumber } = message;
    const text = iconv.decode(body);
    switch (messageID) {
      case MessageId.TextQuery: {
        const reply = this.vehicle.query(text);
        if (reply !== null) this.send(link, MessageId.TextReply, iconv.encode(reply));
        break;
      }
      case MessageId.TextSet: {
        const result = this.vehicle.set(text) ? 0 : 1;
        // The result names the request it answers: its sequence number and message ID, high byte
        // first. Sequence number 258 gives the bytes 1 and 2.
        const request = [sequenceNumber, messageID].flatMap((word) => [word >> 8, word & 0xff]);
        this.send(link, MessageId.TextSetResult, Uint8Array.of(...request, result));
        break;
      }
      case MessageId.SnapshotRequest: {
        const channel = Number(text.split(",")[1]);
        const picture = snapshots[channel];
        // A camera without a picture gets no answer. The channel goes behind the picture as the
        // last byte.
        if (picture) this.send(link, MessageId.SnapshotReply, Uint8Array.of(...picture, channel));
        break;
      }
      case MessageId.ConfigExportRequest:
        this.send(link, MessageId.ConfigFileReply, iconv.encode(this.vehicle.exportFile()));
        break;
      case MessageId.ConfigImportRequest: {
        // A message without fragment numbers counts as fragment 1 of 1. The first fragment drops
        // leftovers, and the last one by number starts the import, so they have to come in order.
        const { fragmentNumber = 1, totalFragments = 1 } = message;
        if (fragmentNumber === 1) this.file = [];
        this.file.push(decode8f07(body));
        if (fragmentNumber < totalFragments) break;
        // Joined as bytes before decoding, since a two-byte character may lie across two
        // fragments.
        const taken = this.vehicle.importFile(iconv.decode(Buffer.concat(this.file)));
        this.send(link, MessageId.ConfigImportResult, encode0f07(taken));
        break;
      }
      case MessageId.ResourceListQuery:
        this.send(link, MessageId.ResourceList, encode1205(sequenceNumber, findRecordings(decode9205(body))));
        break;
      case MessageId.LiveStreamRequest: {
        const { dataType, streamType, ...receiver } = decode9101(body);
        const clip = dataType === SOUND ? undefined : streamType === 0 ? mainStream : subStream;
        const sound = dataType === SOUND || dataType === PICTURES_AND_SOUND;
        this.stream(link, { ...receiver, clip, sound, speed: 1 });
        break;
      }
      case MessageId.PlaybackRequest: {
        const request = decode9201(body);
        const { logicalChannel: channel, streamType, startTime, endTime } = request;
        // Without a recording in the span no stream is opened.
        if (findRecordings({ channel, streamType, startTime, endTime }).length === 0) break;
        const isDownload = request.playbackSpeed === DOWNLOAD;
        this.stream(link, {
          address: request.serverIP,
          port: request.tcpPort,
          channel,
          clip: clipOf(streamType),
          sound: !isDownload,
          count: countPictures(startTime, endTime),
          speed: isDownload ? this.downloadSpeed : 1,
        });
        break;
      }
    }
  }

  private send(link: Socket, messageId: number, body: Uint8Array) {
    // The pieces are cut now and not when they go out, so a later change of `line` doesn't touch
    // frames already queued.
    const pieces = packFrames(messageId, body).flatMap(this.line);
    this.sending = this.sending.then(async () => {
      for (const piece of pieces) {
        if (link.writable) link.write(piece);
        // A pause between pieces, so that they can arrive as separate chunks.
        if (pieces.length > 1) await nextTurn();
      }
    });
  }

  private stream(link: Socket, order: StreamOrder) {
    // Takes a numeric address alone; a host name opens nothing.
    if (!isIP(order.address)) return;
    const streams = this.links.get(link);
    const socket = sendStream({ ...order, localAddress: link.localAddress });
    streams?.add(socket);
    this.streaming.push(order.channel);
    socket.once("close", () => {
      streams?.delete(socket);
      // Removes one entry, as two streams may have the same channel.
      this.streaming.splice(this.streaming.indexOf(order.channel), 1);
    });
  }
}
