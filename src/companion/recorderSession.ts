import type { Socket } from "node:net";
import { type BinaryMessage, type Options, PORT_TAKEN, type Result } from "../protocol/companion.ts";
import { FragmentJoiner } from "../protocol/recorder/fragments.ts";
import { type FrameMessage, FrameReader, packFrame } from "../protocol/recorder/frame.ts";
import { iconv } from "../protocol/recorder/gbk.ts";
import { decode1205 } from "../protocol/recorder/reply.ts";
import {
  encode9101,
  encode9205,
  MessageId,
  PICTURES_AND_SOUND,
  type RecordingQuery,
} from "../protocol/recorder/requests.ts";
import { DOWNLOAD, decode0f07, encode9201, PacketReader, TRANSPARENT } from "../protocol/recorder/transfer.ts";
import { sizeText } from "../protocol/size.ts";
import type { Files } from "./files.ts";
import type { Source } from "./outlet.ts";
import { ParameterExport, packParameterFile } from "./parameterFile.ts";
import { RecorderLink } from "./recorderLink.ts";
import { type Download, downloadRecording } from "./recording/recording.ts";
import { awaitRecorder, type StreamServer } from "./streamServer.ts";

type LinkEvent = Result<"clientConnect">;

/** For how long a recorder that was heard passes for one that is there, in ms. */
const LATELY = 10_000;
/** How long the first answer of a link that is taken over may take. */
const FIRST_ANSWER = 5000;

export interface Page {
  event(id: number, result: unknown): void;
  /** Holds back the source while the page can't keep up. */
  bytes(message: BinaryMessage, source?: Source): void;
}

interface LiveStream {
  /** The operation to which it reports. */
  id: number;
  request: Options<"serverCreate">;
  server?: StreamServer;
}

/** A page's link to the recorder, and the streams that came with it. */
export class RecorderSession {
  private readonly page: Page;
  private readonly files: Files;
  private readonly retryDelay?: number;
  private recorder?: { host: string; port: number };
  private link?: RecorderLink;
  /** The operation to which the link reports. */
  private linkId = 0;
  /** When the recorder was last heard, over the link or a stream. */
  private heardAt = Number.NEGATIVE_INFINITY;
  /** When it was first asked for something since then. */
  private askedAt = Number.NEGATIVE_INFINITY;
  private silence?: NodeJS.Timeout;
  private exported?: ParameterExport;
  /** A parameter file is on its way into the recorder. */
  private importing = false;
  private readonly list = new FragmentJoiner();
  /** Wanted until the page closes them: a lost link takes their servers, and the next one brings them back. */
  private readonly live: LiveStream[] = [];
  private recording?: { server?: StreamServer; download?: Download };

  constructor(page: Page, files: Files, retryDelay?: number) {
    this.page = page;
    this.files = files;
    this.retryDelay = retryDelay;
  }

  get addresses() {
    return this.link?.addresses;
  }

  /**
   * Takes the place of an earlier link, which then reports nothing more. A living connection to the same recorder is
   * taken over, as a recorder may end its streams and transfers with the connection that asked for them. One that has
   * been silent may be dead: out of the Wi-Fi's range no connection ends by itself. What was asked just before may still
   * be answered.
   */
  connect(id: number, recorder: { host: string; port: number }) {
    const { host, port } = this.recorder ?? recorder;
    const isOther = host !== recorder.host || port !== recorder.port;
    this.recorder = recorder;
    this.linkId = id;
    if (isOther) {
      this.closeLive();
      this.close();
    }
    const now = performance.now();
    const isNeeded = this.importing || this.exported?.isRunning || now - this.askedAt < FIRST_ANSWER;
    if (this.addresses && (isNeeded || now - this.heardAt < LATELY)) {
      this.report({ code: 0 });
      return this.awaitAnswer();
    }
    this.close();
    const reader = new FrameReader();
    this.link = new RecorderLink(
      recorder,
      {
        state: (event) => {
          if (event.code === 0) this.hear();
          this.report(event);
          if (event.code === 0) for (const stream of this.live) this.beginLive(stream);
        },
        frame: (bytes, source) => {
          this.hear();
          this.page.bytes({ id: this.linkId, bytes }, source);
          const [message] = reader.feed(bytes);
          if (message) this.read(message);
          else if (messageIdOf(bytes) === MessageId.ConfigFileReply) this.exported?.fail("A piece came damaged");
        },
        lost: () => this.interrupt(),
      },
      this.retryDelay,
    );
  }

  close() {
    this.interrupt();
    this.link?.close();
    this.link = undefined;
  }

  /** The link is gone, and all that came with it. */
  private interrupt() {
    clearTimeout(this.silence);
    this.interruptLive();
    this.interruptRecording();
    this.exported?.abandon();
    this.importing = false;
  }

  private readonly hear = () => {
    this.heardAt = performance.now();
  };

  /** A page begins each link with questions. */
  private awaitAnswer() {
    const { heardAt } = this;
    clearTimeout(this.silence);
    this.silence = setTimeout(() => {
      if (this.heardAt === heardAt) this.link?.drop();
    }, FIRST_ANSWER);
  }

  async send({ code, text, connection }: Options<"clientSend">) {
    const { link } = this;
    if (!link || connection !== link.connection) return;
    if (this.askedAt <= this.heardAt) this.askedAt = performance.now();
    if (code === MessageId.ResourceListQuery) this.list.reset();
    if (code === MessageId.ConfigExportRequest) {
      this.exported?.abandon();
      this.exported = new ParameterExport(this.files, (event) => this.report(event));
    }
    if (Array.isArray(text)) {
      link.send(Uint8Array.from(text, (byte) => Number.parseInt(byte, 16)));
    } else if (code === MessageId.ConfigImportRequest) {
      const frames = await packParameterFile(this.files);
      if (frames.length === 0) this.report({ code: 401 });
      this.importing = frames.length > 0;
      for (const frame of frames) link.send(frame);
    } else {
      link.send(packFrame(code, typeof text === "string" ? iconv.encode(text) : encodeQuery(text)));
    }
  }

  /** A channel's live stream; without a link it begins with the next one. */
  openLive(id: number, request: Options<"serverCreate">) {
    const stream = { id, request };
    this.live.push(stream);
    this.beginLive(stream);
  }

  closeLive() {
    this.interruptLive();
    this.live.length = 0;
  }

  private beginLive(stream: LiveStream) {
    const { link } = this;
    const addresses = link?.addresses;
    if (!addresses) return;
    const { port, channel, streamType = 0 } = stream.request;
    const request = encode9101(addresses.own, port, channel, PICTURES_AND_SOUND, streamType);
    stream.server = awaitRecorder(addresses, port, {
      ready: () => link.send(packFrame(MessageId.LiveStreamRequest, request)),
      taken: () => this.page.event(stream.id, portTaken),
      socket: (socket) => {
        socket.on("data", this.hear);
        this.passOn(stream.id, channel, socket);
      },
    });
  }

  private interruptLive() {
    for (const { server } of this.live) server?.close();
  }

  openRecording(id: number, { connection, ...request }: Options<"dowloadVideoFile">) {
    this.closeRecording();
    const link = connection === this.link?.connection ? this.link : undefined;
    const addresses = link?.addresses;
    const isDownload = request.playbackSpeed === DOWNLOAD;
    const report = (result: Result<"dowloadVideoFile">) => this.page.event(id, result);
    const download = isDownload ? downloadRecording(request, this.files, report) : undefined;
    this.recording = { download };
    if (!addresses) return this.interruptRecording();
    if (isDownload && !download) return;
    const body = encode9201({ ...request, serverIP: addresses.own });
    this.recording.server = awaitRecorder(addresses, request.tcpPort, {
      ready: () => link.send(packFrame(MessageId.PlaybackRequest, body)),
      taken: () => {
        report(portTaken);
        this.interruptRecording();
      },
      socket: (socket) => {
        socket.on("data", this.hear);
        if (download) download.receive(socket);
        else this.passOn(id, request.logicalChannel, socket);
      },
    });
  }

  closeRecording() {
    this.recording?.download?.cancel();
    this.interruptRecording();
  }

  /** Without the user's word: what a download has brought stays. */
  private interruptRecording() {
    this.recording?.download?.interrupt();
    this.recording?.server?.close();
    this.recording = undefined;
  }

  private passOn(id: number, channel: number, socket: Socket) {
    const reader = new PacketReader();
    socket.on("data", (bytes) => {
      for (const { payloadType, dataType, data } of reader.feed(bytes)) {
        if (dataType === TRANSPARENT) continue;
        this.page.bytes({ id, streamType: payloadType, dataType, channel, cameAt: Date.now(), bytes: data }, socket);
      }
    });
  }

  private report(event: LinkEvent) {
    this.page.event(this.linkId, event.code === 0 ? { ...event, connection: this.link?.connection } : event);
  }

  /** What the link reports besides the frames themselves. */
  private read(message: FrameMessage) {
    switch (message.messageID) {
      case MessageId.ResourceList:
        this.readList(message);
        break;
      case MessageId.ConfigFileReply:
        this.exported?.add(message);
        break;
      case MessageId.ConfigImportResult:
        this.importing = false;
        this.report({ code: 205, data: decode0f07(message.messageBody) ? "成功" : "失败" });
        break;
    }
  }

  private readList(message: FrameMessage) {
    const body = this.list.add(message);
    if (!body) return;
    const data = decode1205(body).data.map(({ logicalChannelNumber, startTime, endTime, fileSize, streamType }) => ({
      logicalChannel: logicalChannelNumber,
      startTime,
      endTime,
      fileSize: sizeText(fileSize),
      streamType,
    }));
    this.report({ code: 204, data });
  }
}

const portTaken = { code: PORT_TAKEN, msg: "Another page has this port" };

/** As far as a damaged frame tells. */
const messageIdOf = ([, high = 0, low = 0]: Uint8Array) => (high << 8) | low;

function encodeQuery(query: RecordingQuery): Uint8Array {
  const { logicalChannel, startTime, endTime, alarmFlag, resourceType, streamType, storageType } = query;
  return encode9205(logicalChannel, startTime, endTime, alarmFlag, resourceType, streamType, storageType);
}
