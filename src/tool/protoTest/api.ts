import type { DescMessage, MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import { file_media } from "../../protocol/platform/gen/media_pb.ts";
import {
  type GeneralResponse,
  GeneralResponseSchema,
  WebResponseSchema,
} from "../../protocol/platform/gen/recorder_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";
import { configApiBase, secondGuid } from "./settings.ts";

const FREE_TIMEOUT = 15_000;
const TIMEOUT = 5000;
/** Makes `_request` read replies as JSON. */
const MOCK = false;

type Form = "bytes" | "json";
type Payload = { [field: string]: unknown };
/** Without a reply there is neither. */
type ErrorPair = [message: GeneralResponse | undefined, status: number | undefined];

const { userName, userGuid } = configApiBase().apiBase;

/** The transport of the test requests. Every post completes, whatever the server does. */
export const Api = {
  /** For a reply that the caller decodes. */
  async _freeQequest<Body = Uint8Array>(
    url: string,
    requestBuffer: Uint8Array,
    type: Form = "bytes",
  ): Promise<{ status: number; data: Body } | ErrorPair> {
    const reply = await post(url, requestBuffer, FREE_TIMEOUT);
    if (reply?.ok) return { status: reply.status, data: (type === "json" ? readJson(reply.body) : reply.body) as Body };
    const message = reply && tryDecode(GeneralResponseSchema, reply.body);
    console.warn("The request failed:", reply?.status ?? "no reply", message);
    return [message, reply?.status];
  },

  async _request<Reply extends DescMessage = typeof WebResponseSchema>(
    url: string,
    requestBuffer: Uint8Array,
    resMode: Reply = WebResponseSchema as DescMessage as Reply,
  ): Promise<MessageShape<Reply> | GeneralResponse | undefined> {
    const reply = await post(url, requestBuffer, TIMEOUT);
    if (!reply) return undefined;
    if (MOCK) return readJson(reply.body);
    return reply.status === 200 ? tryDecode(resMode, reply.body) : tryDecode(GeneralResponseSchema, reply.body);
  },

  /** `proto` names a message of the package ZIZuvIdudur. With `operation` the bytes come as the encoder gives them. */
  async getUnit8Data(payload: Payload, proto: string, operation = false): Promise<Uint8Array> {
    const type = file_media.messages.find(({ name, typeName }) => proto === name || proto === typeName);
    if (!type) throw new Error(`No message ${proto}`);
    payload.userInfo = { userName, userGuid };
    console.warn("未编译前数据 --->", { ...payload, userInfo: { userName } });
    const bytes = encodeMessage(type, payload as MessageInitShape<DescMessage>);
    return operation ? bytes : bytes.slice();
  },

  getUnit8Data2(payload: Payload, protobuf: DescMessage): Uint8Array {
    payload.userInfo = { userName, userGuid: secondGuid, lang: "zh" };
    return encodeMessage(protobuf, payload as MessageInitShape<DescMessage>).slice();
  },
};

async function post(url: string, body: Uint8Array, timeout: number) {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(), timeout);
  try {
    const headers = { "Content-Type": "application/x-protobuf" };
    const reply = await fetch(url, { method: "POST", headers, body: body as BodyInit, signal: late.signal });
    return { ok: reply.ok, status: reply.status, body: new Uint8Array(await reply.arrayBuffer()) };
  } catch {
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}

function tryDecode<Reply extends DescMessage>(schema: Reply, bytes: Uint8Array): MessageShape<Reply> | undefined {
  try {
    return decodeMessage(schema, bytes, true);
  } catch {
    return undefined;
  }
}

function readJson(bytes: Uint8Array) {
  try {
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return undefined;
  }
}
