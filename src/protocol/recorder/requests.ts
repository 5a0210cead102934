import { packMessage, SERIAL_NUMBER } from "./frame.ts";
import { iconv } from "./gbk.ts";
import { decodeTime, encodeTime } from "./time.ts";

export const MessageId = {
  TextQuery: 0x8f04,
  TextReply: 0x0f04,
  TextSet: 0x8300,
  TextSetResult: 0x0300,
  SnapshotRequest: 0x8f06,
  SnapshotReply: 0x0f06,
  ConfigImportRequest: 0x8f07,
  ConfigImportResult: 0x0f07,
  ConfigExportRequest: 0x8f08,
  ConfigFileReply: 0x0f08,
  LiveStreamRequest: 0x9101,
  PlaybackRequest: 0x9201,
  ResourceListQuery: 0x9205,
  ResourceList: 0x1205,
} as const;

/**
 * A whole frame as a list of hex texts. A recording query's text is its ready body, any other a text.
 * No application imports this.
 */
export function encode(request: { code: number; text: string | ArrayLike<number> }): string[] {
  const { code, text } = request;
  return packMessage(code, typeof text === "string" ? iconv.encode(text) : Uint8Array.from(text), SERIAL_NUMBER);
}

/** The data type of a live stream; 3 is sound alone. */
export const PICTURES_AND_SOUND = 0;

/** The body of a live-stream request: the recorder connects to this address and sends there. */
export function encode9101(
  address: string,
  port: number,
  channel: number,
  dataType: number,
  streamType: number,
): Uint8Array {
  const text = iconv.encode(address);
  const portBytes = [port >> 8, port & 0xff];
  return Uint8Array.from([text.length, ...text, ...portBytes, ...portBytes, channel, dataType, streamType]);
}

/** What a recording query asks for; times as YY-MM-DD-HH-MM-SS. */
export interface RecordingQuery {
  logicalChannel: number;
  startTime: string;
  endTime: string;
  alarmFlag: number;
  resourceType: number;
  streamType: number;
  storageType: number;
}

/** The body of a recording query; times as YY-MM-DD-HH-MM-SS or empty. Recorders are always asked for all alarms. */
export function encode9205(
  channel: number,
  startTime: string,
  endTime: string,
  _alarmFlag: number,
  resourceType: number,
  streamType: number,
  storageType: number,
): Uint8Array {
  const noAlarms = [0, 0, 0, 0, 0, 0, 0, 0];
  const times = [...encodeTime(startTime), ...encodeTime(endTime)];
  return Uint8Array.from([channel, ...times, ...noAlarms, resourceType, streamType, storageType]);
}

export function decode9101(body: Uint8Array): {
  address: string;
  port: number;
  channel: number;
  dataType: number;
  streamType: number;
} {
  const end = 1 + (body[0] ?? 0);
  const [high = 0, low = 0, , , channel = 0, dataType = 0, streamType = 0] = body.subarray(end);
  return { address: iconv.decode(body.subarray(1, end)), port: (high << 8) | low, channel, dataType, streamType };
}

export function decode9205(body: Uint8Array): {
  channel: number;
  startTime: string;
  endTime: string;
  resourceType: number;
  streamType: number;
  storageType: number;
} {
  const [channel = 0] = body;
  const [resourceType = 0, streamType = 0, storageType = 0] = body.subarray(21);
  const startTime = decodeTime(body.subarray(1, 7));
  return { channel, startTime, endTime: decodeTime(body.subarray(7, 13)), resourceType, streamType, storageType };
}
