import type { FrameMessage } from "./frame.ts";
import { iconv } from "./gbk.ts";
import { decimalArrayToBinaryString } from "./hex.ts";
import { MessageId } from "./requests.ts";
import { decodeTime, encodeTime } from "./time.ts";

export interface MediaResource {
  logicalChannelNumber: number;
  /** YY-MM-DD-HH-MM-SS */
  startTime: string;
  endTime: string;
  /** 64 bits; a number, since the records travel as JSON. */
  alarmFlag: number;
  audioVideoResourceType: number;
  /** 0 main, 1 sub */
  streamType: number;
  storageType: number;
  fileSize: number;
  fileSizeKB: number;
  fileSizeMB: number;
  fileSizeGB: number;
}

/** A recording as the plug-in lists it. */
export interface LinkRecording {
  logicalChannel: number;
  startTime: string;
  endTime: string;
  /** Shown as it comes: the plug-in gives a text with its unit. */
  fileSize: number | string;
  streamType: number;
}

/**
 * What the recorder answered ("0f04" to "1205"), or an event of the link. "8f08", "9205" and a "1205" that holds JSON
 * text are a LAN test server's own forms of the whole parameter text and of a recording list.
 */
export type DeviceReply =
  | { code: "0f04" | "0f08"; data: string }
  | { code: "0f06"; data: string; channel: number }
  /** 0: success, `LOST`: its link has gone */
  | { code: "0300"; data: number }
  | { code: "1205"; data: MediaResource[] | string }
  | { code: "201" | "202" | "401"; data?: undefined }
  | { code: "203" | "205" | "8f08"; data: string }
  | { code: "204" | "9205"; data: LinkRecording[] };

/** Messages that nobody reads give a record without a code. */
export function decode(message: FrameMessage): DeviceReply | { code?: undefined } {
  const body = message.messageBody;
  switch (message.messageID) {
    case MessageId.TextReply:
      return { code: "0f04", data: iconv.decode(body) };
    case MessageId.SnapshotReply: {
      const { src, channel } = decode0f06(body);
      return { code: "0f06", data: src, channel: channel <= 32 ? channel : message.lastByte };
    }
    case MessageId.TextSetResult:
      return { code: "0300", data: body.at(-1) ?? 1 };
    case MessageId.ConfigFileReply:
      return { code: "0f08", data: iconv.decode(body) };
    case MessageId.ResourceList:
      return { code: "1205", data: decode1205(body).data };
    default:
      return {};
  }
}

/** A picture as a data address, and the channel in the last byte. */
export function decode0f06(body: Uint8Array): { src: string; channel: number } {
  const picture = decimalArrayToBinaryString(body.subarray(0, -1));
  return { src: `data:image/jpg;base64,${picture}`, channel: body.at(-1) ?? 0 };
}

/** A recording list. Its numbers are little-endian, unlike those of the frame. */
export function decode1205(body: Uint8Array): {
  serialNumber: number;
  totalAVResources: number;
  data: MediaResource[];
} {
  const view = new DataView(body.buffer, body.byteOffset, body.length);
  const data: MediaResource[] = [];
  for (let start = 6; start + 28 <= body.length; start += 28) {
    const fileSize = view.getUint32(start + 24, true);
    data.push({
      logicalChannelNumber: view.getUint8(start),
      startTime: decodeTime(body.subarray(start + 1, start + 7)),
      endTime: decodeTime(body.subarray(start + 7, start + 13)),
      alarmFlag: Number(view.getBigUint64(start + 13, true)),
      audioVideoResourceType: view.getUint8(start + 21),
      streamType: view.getUint8(start + 22),
      storageType: view.getUint8(start + 23),
      fileSize,
      fileSizeKB: fileSize / 1024,
      fileSizeMB: fileSize / 1024 ** 2,
      fileSizeGB: fileSize / 1024 ** 3,
    });
  }
  return {
    serialNumber: body.length >= 2 ? view.getUint16(0, true) : 0,
    totalAVResources: body.length >= 6 ? view.getUint32(2, true) : 0,
    data,
  };
}

/** The body of a recording list. */
export function encode1205(
  serialNumber: number,
  recordings: Omit<MediaResource, "fileSizeKB" | "fileSizeMB" | "fileSizeGB">[],
): Uint8Array {
  const body = new Uint8Array(6 + 28 * recordings.length);
  const view = new DataView(body.buffer);
  view.setUint16(0, serialNumber, true);
  view.setUint32(2, recordings.length, true);
  for (const [index, recording] of recordings.entries()) {
    const start = 6 + 28 * index;
    body[start] = recording.logicalChannelNumber;
    body.set([...encodeTime(recording.startTime), ...encodeTime(recording.endTime)], start + 1);
    view.setBigUint64(start + 13, BigInt(recording.alarmFlag), true);
    body.set([recording.audioVideoResourceType, recording.streamType, recording.storageType], start + 21);
    view.setUint32(start + 24, recording.fileSize, true);
  }
  return body;
}
