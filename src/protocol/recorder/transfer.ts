import { concat } from "../bytes.ts";
/*
 * Formats that recorders' documents leave open. The stream packets and the playback request follow the public standard
 * JT/T 1078; none of this is proven on a real recorder, so it stays together here.
 */
import { iconv } from "./gbk.ts";
import { decodeTime, encodeTime } from "./time.ts";

export const G711A = 6;
/** The same sound by the number that the decoder has for it. */
export const ALAW = 23;
export const H264 = 98;
export const H265 = 99;

export interface StreamFrame {
  channel: number;
  /** H.264 and H.265 come as Annex-B; the types that aren't named here are sound too. */
  payloadType: number;
  /** 0 key frame, 1 and 2 other pictures, 3 audio, 4 transparent data */
  dataType: number;
  /** ms */
  timestamp: number;
  data: Uint8Array;
}

const MARK = [0x30, 0x31, 0x63, 0x64];
const MAX_PACKET = 950;
export const MAX_FRAME = 0x400000;
const MAX_PARTS = 0x4000;
const AUDIO = 3;
export const TRANSPARENT = 4;
const Part = { whole: 0, first: 1, last: 2, middle: 3 };

/** Splits the frames of one stream into its packets. */
export class PacketWriter {
  private sequenceNumber = 0;
  private lastFrame?: number;
  private lastKeyFrame?: number;

  write(frame: StreamFrame): Uint8Array[] {
    const { timestamp, dataType, data } = frame;
    const sinceKeyFrame = timestamp - (this.lastKeyFrame ?? timestamp);
    const sinceFrame = timestamp - (this.lastFrame ?? timestamp);
    if (dataType < AUDIO) this.lastFrame = timestamp;
    if (dataType === 0) this.lastKeyFrame = timestamp;

    const packets: Uint8Array[] = [];
    for (let start = 0; start === 0 || start < data.length; start += MAX_PACKET) {
      const body = data.subarray(start, start + MAX_PACKET);
      const isLast = start + MAX_PACKET >= data.length;
      const part = start === 0 ? (isLast ? Part.whole : Part.first) : isLast ? Part.last : Part.middle;
      const packet = new Uint8Array(headerLength(dataType) + body.length);
      const view = new DataView(packet.buffer);
      packet.set([...MARK, 0x81, (isLast ? 0x80 : 0) | frame.payloadType]);
      view.setUint16(6, this.sequenceNumber++ & 0xffff);
      packet.set([frame.channel, (dataType << 4) | part], 14);
      if (dataType !== TRANSPARENT) view.setBigUint64(16, BigInt(timestamp));
      if (dataType < AUDIO) {
        view.setUint16(24, sinceKeyFrame);
        view.setUint16(26, sinceFrame);
      }
      view.setUint16(packet.length - body.length - 2, body.length);
      packet.set(body, packet.length - body.length);
      packets.push(packet);
    }
    return packets;
  }
}

/** Joins the packets of one stream to whole frames; a frame with a damaged packet is left out. */
export class PacketReader {
  private rest: Uint8Array = new Uint8Array(0);
  private parts: Uint8Array[] = [];
  private partsLength = 0;

  feed(bytes: Uint8Array): StreamFrame[] {
    const input = this.rest.length > 0 ? concat([this.rest, bytes]) : bytes;
    const frames: StreamFrame[] = [];
    let start = 0;
    for (;;) {
      const mark = findMark(input, start);
      if (mark > start) this.dropParts();
      start = mark;
      const view = new DataView(input.buffer, input.byteOffset + start, input.length - start);
      const dataType = view.byteLength > 15 ? view.getUint8(15) >> 4 : 0;
      const bodyStart = headerLength(dataType);
      if (view.byteLength < bodyStart) break;
      const bodyEnd = bodyStart + view.getUint16(bodyStart - 2);
      if (view.byteLength < bodyEnd) break;

      // A wrong length reaches into the next packets: their mark stands inside, and none where this one ends.
      const end = start + bodyEnd;
      const inner = findMark(input, end) === end ? end : findMark(input, start + MARK.length);
      if (inner < end) {
        this.dropParts();
        start = inner;
        continue;
      }

      const data = this.join(view.getUint8(15) & 15, new Uint8Array(input.subarray(start + bodyStart, end)));
      if (data) {
        const payloadType = view.getUint8(5) & 0x7f;
        const timestamp = dataType === TRANSPARENT ? 0 : Number(view.getBigUint64(16));
        frames.push({ channel: view.getUint8(14), payloadType, dataType, timestamp, data });
      }
      start = end;
    }
    this.rest = new Uint8Array(input.subarray(start));
    return frames;
  }

  /** The whole frame once its last part is here. Whole ones, sound above all, may stand between the parts of another. */
  private join(part: number, body: Uint8Array): Uint8Array | undefined {
    if (part === Part.whole) return body;
    if (part === Part.first) this.dropParts();
    else if (this.parts.length === 0) return undefined;
    this.parts.push(body);
    this.partsLength += body.length;
    if (part !== Part.last) {
      if (this.partsLength > MAX_FRAME || this.parts.length > MAX_PARTS) this.dropParts();
      return undefined;
    }
    const data = concat(this.parts);
    this.dropParts();
    return data;
  }

  private dropParts() {
    this.parts = [];
    this.partsLength = 0;
  }
}

function headerLength(dataType: number): number {
  if (dataType === TRANSPARENT) return 18;
  return dataType === AUDIO ? 26 : 30;
}

/** Where the next packet's mark begins, perhaps cut off by the end of the bytes. */
function findMark(bytes: Uint8Array, from: number): number {
  let start = from;
  while (start < bytes.length && MARK.some((byte, index) => (bytes[start + index] ?? byte) !== byte)) {
    start = bytes.indexOf(MARK[0] as number, start + 1);
    if (start < 0) return bytes.length;
  }
  return start;
}

/** The samples of a sound frame. Some recorders put four bytes of their encoder in front, with the length in words. */
export function readSound(data: Uint8Array): Uint8Array {
  const hasHead = data[0] === 0 && data[1] === 1 && (data[2] ?? 0) * 2 === data.length - 4 && data[3] === 0;
  return hasHead ? data.subarray(4) : data;
}

/** The playback speed that asks for a download; 1 plays. */
export const DOWNLOAD = 255;

/** What the recorder is told about a recording that it is to send. */
export interface RecordingOrder {
  serverIP: string;
  tcpPort: number;
  udpPort: number;
  logicalChannel: number;
  avType: number;
  streamType: number;
  storageType: number;
  playbackMode: number;
  playbackSpeed: number;
  /** YY-MM-DD-HH-MM-SS */
  startTime: string;
  endTime: string;
}

export function encode9201(request: RecordingOrder): Uint8Array {
  const address = iconv.encode(request.serverIP);
  return Uint8Array.from([
    address.length,
    ...address,
    ...[request.tcpPort, request.udpPort].flatMap((port) => [port >> 8, port & 0xff]),
    request.logicalChannel,
    request.avType,
    request.streamType,
    request.storageType,
    request.playbackMode,
    request.playbackSpeed,
    ...encodeTime(request.startTime),
    ...encodeTime(request.endTime),
  ]);
}

export function decode9201(body: Uint8Array): RecordingOrder {
  const end = 1 + (body[0] ?? 0);
  const fields = body.subarray(end);
  const byte = (index: number) => fields[index] ?? 0;
  return {
    serverIP: iconv.decode(body.subarray(1, end)),
    tcpPort: (byte(0) << 8) | byte(1),
    udpPort: (byte(2) << 8) | byte(3),
    logicalChannel: byte(4),
    avType: byte(5),
    streamType: byte(6),
    storageType: byte(7),
    playbackMode: byte(8),
    playbackSpeed: byte(9),
    startTime: decodeTime(fields.subarray(10, 16)),
    endTime: decodeTime(fields.subarray(16, 22)),
  };
}

/** A parameter file on its way into the recorder: the bytes of the file. */
export function encode8f07(file: Uint8Array): Uint8Array {
  return file;
}

export function decode8f07(body: Uint8Array): Uint8Array {
  return body;
}

/** Whether the recorder took the parameter file. */
export function encode0f07(success: boolean): Uint8Array {
  return Uint8Array.of(success ? 0 : 1);
}

export function decode0f07(body: Uint8Array): boolean {
  return body.at(-1) === 0;
}
