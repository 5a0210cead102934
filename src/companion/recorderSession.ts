import type { Socket } from "node:net";
import type { BinaryEvent, Options, PlaybackRequest, Result } from "../protocol/companion.ts";
import { type FrameMessage, FrameReader, packFrame } from "../protocol/recorder/frame.ts";
import { encodeGbk } from "../protocol/recorder/gbk.ts";
import { decode1205 } from "../protocol/recorder/reply.ts";
import {
  encode9101,
  encode9205,
  MessageId,
  PICTURES_AND_SOUND,
  type RecordingQuery,
} from "../protocol/recorder/requests.ts";
import { DOWNLOAD, decode0f07, encode9201, PacketReader, TRANSPARENT } from "../protocol/recorder/transfer.ts";
import type { Files } from "./files.ts";
import { ParameterExport, packParameterFile } from "./parameterFile.ts";
import { RecorderLink } from "./recorderLink.ts";
import { type Download, downloadRecording } from "./recording/recording.ts";
import { awaitRecorder, type StreamServer } from "./streamServer.ts";

type LinkEvent = Result<"clientConnect">;

export interface Page {
  event(id: number, result: unknown): void;
  /** Holds back the source while the page can't keep up. */
  bytes(event: BinaryEvent, source?: Socket): void;
}

/** A page's link to the recorder, and the streams that came with it. */
export class RecorderSession {
  private readonly page: Page;
  private readonly files: Files;
  private readonly retryDelay?: number;
  private link?: RecorderLink;
  private report: (event: LinkEvent) => void = () => {};
  private exported: ParameterExport;
  private listed: Uint8Array[] = [];
  private live: StreamServer[] = [];
  private recording?: { server?: StreamServer; download?: Download };

  constructor(page: Page, files: Files, retryDelay?: number) {
    this.page = page;
    this.files = files;
    this.retryDelay = retryDelay;
    this.exported = new ParameterExport(files);
  }

  get addresses() {
    return this.link?.addresses;
  }

  /** Takes the place of an open link, which then reports nothing more. */
  connect(id: number, recorder: { host: string; port: number }) {
    this.close();
    const reader = new FrameReader();
    this.report = (event) => this.page.event(id, event);
    this.link = new RecorderLink(
      recorder,
      {
        state: this.report,
        frame: (bytes) => {
          this.page.bytes({ id, streamType: 0, dataType: 0, channel: 0, bytes });
          for (const message of reader.feed(bytes)) this.read(message);
        },
        lost: () => {
          this.closeLive();
          this.recording?.server?.close();
        },
      },
      this.retryDelay,
    );
  }

  close() {
    this.closeLive();
    this.closeRecording();
    this.link?.close();
    this.link = undefined;
  }

  async send({ code, text }: Options<"clientSend">) {
    const { link } = this;
    if (!link) return;
    if (Array.isArray(text)) {
      link.send(Uint8Array.from(text, (byte) => Number.parseInt(byte, 16)));
    } else if (code === MessageId.ConfigImportRequest) {
      const frames = await packParameterFile(this.files);
      if (frames.length === 0) this.report({ code: 401 });
      for (const frame of frames) link.send(frame);
    } else {
      if (code === MessageId.ConfigExportRequest) this.exported = new ParameterExport(this.files);
      link.send(packFrame(code, typeof text === "string" ? encodeGbk(text) : encodeQuery(text)));
    }
  }

  /** A channel's live stream. */
  openLive(id: number, { port, channel, streamType = 0 }: Options<"serverCreate">) {
    const { link } = this;
    const addresses = link?.addresses;
    if (!addresses) return;
    const request = encode9101(addresses.own, port, channel, PICTURES_AND_SOUND, streamType);
    this.live.push(
      awaitRecorder(addresses, port, {
        ready: () => link.send(packFrame(MessageId.LiveStreamRequest, request)),
        socket: (socket) => this.passOn(id, channel, socket),
      }),
    );
  }

  closeLive() {
    for (const server of this.live.splice(0)) server.close();
  }

  openRecording(id: number, request: PlaybackRequest) {
    this.closeRecording();
    const { link } = this;
    const addresses = link?.addresses;
    const download =
      request.playbackSpeed === DOWNLOAD
        ? downloadRecording(request, this.files, (msg, path) => this.page.event(id, { code: 200, msg, path }))
        : undefined;
    this.recording = { download };
    if (!addresses) return;
    const body = encode9201({ ...request, serverIP: addresses.own });
    this.recording.server = awaitRecorder(addresses, request.tcpPort, {
      ready: () => link.send(packFrame(MessageId.PlaybackRequest, body)),
      socket: (socket) => (download ? download.receive(socket) : this.passOn(id, request.logicalChannel, socket)),
    });
  }

  closeRecording() {
    this.recording?.download?.cancel();
    this.recording?.server?.close();
    this.recording = undefined;
  }

  private passOn(id: number, channel: number, socket: Socket) {
    const reader = new PacketReader();
    socket.on("data", (bytes) => {
      for (const { payloadType, dataType, data } of reader.feed(bytes)) {
        if (dataType === TRANSPARENT) continue;
        this.page.bytes({ id, streamType: payloadType, dataType, channel, bytes: data }, socket);
      }
    });
  }

  /** What the link reports besides the frames themselves. */
  private read(message: FrameMessage) {
    switch (message.messageID) {
      case MessageId.ResourceList: {
        const { messageBody, fragmentNumber = 1, totalFragments = 1 } = message;
        if (fragmentNumber === 1) this.listed = [];
        this.listed.push(messageBody);
        if (fragmentNumber < totalFragments) break;
        const data = decode1205(Buffer.concat(this.listed)).data.map(
          ({ logicalChannelNumber, startTime, endTime, fileSize, streamType }) => ({
            logicalChannel: logicalChannelNumber,
            startTime,
            endTime,
            fileSize,
            streamType,
          }),
        );
        this.report({ code: 204, data });
        break;
      }
      case MessageId.ConfigFileReply:
        this.report({ code: 203, data: this.exported.add(message) });
        try {
          if (this.exported.finish(message)) this.report({ code: 201 });
        } catch (error) {
          this.report({ code: 500, msg: (error as Error).message });
        }
        break;
      case MessageId.ConfigImportResult:
        this.report({ code: 205, data: decode0f07(message.messageBody) ? "成功" : "失败" });
        break;
    }
  }
}

function encodeQuery(query: RecordingQuery): Uint8Array {
  const { logicalChannel, startTime, endTime, alarmFlag, resourceType, streamType, storageType } = query;
  return encode9205(logicalChannel, startTime, endTime, alarmFlag, resourceType, streamType, storageType);
}
