/**
 * What a page and its companion process say to each other. One WebSocket carries operations and their events: JSON
 * texts, and binary messages for the bytes of a recorder and the bodies of requests. It doesn't count among the six
 * connections that a browser has for all pages of the application, so only these and files travel over HTTP.
 */
import type { LinkRecording } from "./recorder/reply.ts";
import type { RecordingQuery } from "./recorder/requests.ts";
import type { RecordingOrder } from "./recorder/transfer.ts";

export const companionPath = "/companion";
export const socketPath = "/companion/socket";
export const filesPath = "/companion/files/";

export interface PlaybackRequest extends RecordingOrder {
  playbackMode: 0;
  status?: unknown;
  audioEnabled?: unknown;
  fileSize?: number | string;
}

/** A request to another server, and its reply. Their bodies go ahead, in binary messages. */
export interface RelayedRequest {
  url: string;
  method: string;
  header: Record<string, string>;
  timeout: number;
}
export interface RelayedReply {
  statusCode: number;
  header: Record<string, string>;
}

/** The event of a stream or recording whose port another page of this computer has. */
export const PORT_TAKEN = 409;

type Address = { ip: string; port: number };

/**
 * Names a connection to the recorder, by the number that comes when it opens. The next one may lead to another vehicle,
 * and a busy page hears of it late: what it still means for the one before is dropped.
 */
interface Connected {
  connection?: number;
}

/** Every operation with its options and what its events hold. Received bytes come as `BinaryEvent`s besides. */
export interface Operations {
  clientConnect(options: Address): { code: number; data?: string | LinkRecording[]; msg?: string } & Connected;
  clientSend(options: { code: number; text: string | string[] | RecordingQuery } & Connected): void;
  clientClose(): void;
  getWifi(): { wifiName: string };
  startWifiMonitor(): { wifiName: string };
  stopWifiMonitor(): void;
  getAddress(): { address: string };
  request(options: RelayedRequest): RelayedReply | { failure: string; isUnsent?: boolean };
  /** Ends the request that has its `id`. */
  abort(): void;
  /** Has its event when the requests of all pages to a service have ended that are under way now. */
  requestsTo(options: { service: string }): boolean;
  ownNetwork(): { addresses: string[]; gateway: string };
  serverCreate(options: { port: number; channel: number; streamType?: number }): { code: number; msg: string };
  serverClose(): void;
  /** `path` names the finished recording. */
  dowloadVideoFile(options: PlaybackRequest & Connected): { code: number; msg: string; path?: string };
  dowloadVideoClose(): void;
  startBluetooth(): { body: string };
  openUrlInBrower(options: { url: string }): { code: number };
  /** `path` names the finished file, `status` is the server's. */
  download(options: { url: string }): { code: number; msg: string; progress: string; status: number; path?: string };
  rawConnect(options: Address): { status: "0" | "1" };
  rawBind(options: { port: number }): { code: number };
  rawDisconnect(): void;
  rawUnbind(): void;
}
export type OperationName = keyof Operations;
export type Options<Name extends OperationName> = Parameters<Operations[Name]>[0];
export type Result<Name extends OperationName> = ReturnType<Operations[Name]>;

/** From the page; the events of the operation carry its `id`. */
export type Operation = {
  [Name in OperationName]: { id: number; name: Name; options: Options<Name> };
}[OperationName];

export interface CompanionEvent {
  id: number;
  result: unknown;
}

/** A frame of the recorder's link, or a piece of a stream or of a body. */
export interface BinaryEvent {
  id: number;
  /** The payload type: 98 is H.264, 99 is H.265, 6 is sound; 0 outside a stream. */
  streamType: number;
  /** 0 is a key frame. */
  dataType: number;
  channel: number;
  /** When a packet of a stream reached this computer, by its clock in ms; 0 outside a stream. */
  cameAt: number;
  bytes: Uint8Array;
}

export type BinaryMessage = Pick<BinaryEvent, "id" | "bytes"> & Partial<BinaryEvent>;

const headerLength = 15;

export function encodeBinary({ id, streamType = 0, dataType = 0, channel = 0, cameAt = 0, bytes }: BinaryMessage) {
  const message = new Uint8Array(headerLength + bytes.length);
  const view = new DataView(message.buffer);
  view.setUint32(0, id);
  view.setFloat64(7, cameAt);
  message.set([streamType, dataType, channel], 4);
  message.set(bytes, headerLength);
  return message;
}

export function decodeBinary(message: ArrayBuffer): BinaryEvent {
  const [streamType = 0, dataType = 0, channel = 0] = new Uint8Array(message, 4, 3);
  const view = new DataView(message);
  const bytes = new Uint8Array(message, headerLength);
  return { id: view.getUint32(0), streamType, dataType, channel, cameAt: view.getFloat64(7), bytes };
}
