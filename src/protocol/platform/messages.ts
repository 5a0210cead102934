import { create, type DescMessage, type MessageInitShape, type MessageShape, toBinary } from "@bufbuild/protobuf";
import { type PlatformFrame, pant, resBuffer, sendBuffer } from "./frame.ts";
import {
  GetMediaFilelistRequestSchema,
  QlcsMediaResponseSchema,
  QlcsRealtimePreviewRequestSchema,
} from "./gen/media_pb.ts";
import {
  GetMediaFilelistResponseSchema,
  JTDeviceGeneralACKResponseSchema,
  type QlcsErrorRequest,
  QlcsErrorRequestSchema,
  QlcsLogInRequestSchema,
  SendDeviceListsRequestSchema,
  SetTextIssuedRequestSchema,
} from "./gen/platform_pb.ts";
import {
  DevicesAttributeResponseSchema,
  GetDeviceConfigByTextRequestSchema,
  GetDeviceConfigByTextResponseSchema,
  QlcsLogInResponseSchema,
  SendControlCommandReqSchema,
} from "./gen/provisional_pb.ts";
import { decodeSparse } from "./sparse.ts";

/** The codes in use on the platform's sockets. */
export const codes = {
  preview: 0,
  heartbeat: 200,
  error: 500,
  logIn: 10000,
  logInReply: 20000,
  setText: 10008,
  setResult: 20009,
  mediaFiles: 10010,
  mediaFilesReply: 20010,
  attributes: 10037,
  attributesReply: 20037,
  queryText: 10058,
  textReply: 20058,
  control: 10087,
} as const;

/** What the command socket's frames carry towards the application. */
export const replies = {
  [codes.error]: QlcsErrorRequestSchema,
  [codes.logInReply]: QlcsLogInResponseSchema,
  [codes.setResult]: JTDeviceGeneralACKResponseSchema,
  [codes.mediaFilesReply]: GetMediaFilelistResponseSchema,
  [codes.attributesReply]: DevicesAttributeResponseSchema,
  [codes.textReply]: GetDeviceConfigByTextResponseSchema,
} as const;

export type Fields<T> = Omit<T, "$typeName" | "$unknown">;

/** A received frame. An error frame has the fields of `QlcsErrorRequest`, an undecodable one none at all. */
export interface Received<T> {
  code?: number;
  body: Partial<Fields<T> & Fields<QlcsErrorRequest>>;
  fault?: string;
}

export function encodeMessage<D extends DescMessage>(schema: D, record: MessageInitShape<D>): Uint8Array {
  return toBinary(schema, create(schema, record));
}

/** Like `decodeSparse`, and what wasn't sent is there as zero, empty or false. */
export function decodeMessage<D extends DescMessage>(schema: D, bytes: Uint8Array, isStrict = false): MessageShape<D> {
  return create(schema, decodeSparse(schema, bytes, isStrict) as MessageInitShape<D>);
}

export function encodeData<D extends DescMessage>(code: number, record: MessageInitShape<D>, schema: D): Uint8Array {
  return sendBuffer(code, encodeMessage(schema, record));
}

export function decodeData<D extends DescMessage>(bytes: Uint8Array, schema: D): Received<MessageShape<D>> {
  const received = resBuffer(bytes);
  return decodeBody(received, received.code === codes.error ? QlcsErrorRequestSchema : schema);
}

/** A frame of the command socket, read by its code. Frames of other codes keep their bytes. */
export function decodeReply(bytes: Uint8Array): Received<object> {
  const received = resBuffer(bytes);
  const schema = replies[received.code as keyof typeof replies];
  return schema ? decodeBody(received, schema) : (received as Received<object>);
}

function decodeBody<T>(received: PlatformFrame, schema: DescMessage): Received<T> {
  let { fault } = received;
  let body: object = received.body;
  try {
    if (!fault) body = decodeMessage(schema, received.body);
  } catch (failure) {
    fault = `no ${schema.name}, ${failure}`;
  }
  return { code: received.code, body: body as Received<T>["body"], fault };
}

const encoder =
  <D extends DescMessage>(code: number, schema: D) =>
  (record: MessageInitShape<D>) =>
    encodeData(code, record, schema);
const decoder =
  <D extends DescMessage>(schema: D) =>
  (bytes: Uint8Array) =>
    decodeData(bytes, schema);

export const encodeLogin = encoder(codes.logIn, QlcsLogInRequestSchema);
export const encodeTextSend = encoder(codes.queryText, GetDeviceConfigByTextRequestSchema);
export const encodeDeviceSend = encoder(codes.setText, SetTextIssuedRequestSchema);
export const encodeDeviceAttr = encoder(codes.attributes, SendDeviceListsRequestSchema);
export const encodeVideoSend = encoder(codes.mediaFiles, GetMediaFilelistRequestSchema);
export const encodeOutSend = encoder(codes.control, SendControlCommandReqSchema);

// No application imports these six: replies are read with `decodeReply`, which knows their types.
export const decodeLogin = decoder(QlcsLogInResponseSchema);
export const decodeTextMessage = decoder(GetDeviceConfigByTextResponseSchema);
export const decodeDeviceSend = decoder(JTDeviceGeneralACKResponseSchema);
export const decodeDeviceAttr = decoder(DevicesAttributeResponseSchema);
export const decodeVideoMessage = decoder(GetMediaFilelistResponseSchema);
export const encodeVideoReq = (record: MessageInitShape<typeof GetDeviceConfigByTextRequestSchema>, code: number) =>
  encodeData(code, record, GetDeviceConfigByTextRequestSchema);

/** A request for pictures or video on a media socket. No application imports this. */
export const encodeVideoLiveSend = encoder(codes.preview, QlcsRealtimePreviewRequestSchema);
/** Media servers use the codes in their own way, so every frame is read as media. */
export const decodeVideoLiveMessage = (bytes: Uint8Array): Received<MessageShape<typeof QlcsMediaResponseSchema>> =>
  decodeBody(resBuffer(bytes), QlcsMediaResponseSchema);

/** The heartbeat. */
export const gobalPant = () => pant(codes.heartbeat);
