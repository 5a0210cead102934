import type { DescMessage, MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import { errorMessage, isLoggedOut } from "../protocol/platform/errorMessage.ts";
import { ErrorSchema, type Error as InstallationError } from "../protocol/platform/gen/installation_pb.ts";
import { type QlcsErrorRequest, QlcsErrorRequestSchema } from "../protocol/platform/gen/platform_pb.ts";
import { decodeMessage, encodeMessage, type Fields } from "../protocol/platform/messages.ts";
import type { ApiDescriptor, ServerType } from "../protocol/platform/services.ts";

export interface HttpReply {
  statusCode: number;
  data: unknown;
  header: Record<string, string>;
}

/** The phone's network. Failures reject with `{errMsg}`, and with `isUnsent` where nothing has left. */
export interface Http {
  request(options: {
    url: string;
    method: string;
    data?: Uint8Array | object;
    header: Record<string, string>;
    timeout?: number;
    reply: "bytes" | "json";
  }): { done: Promise<HttpReply>; abort(): void };
  upload(options: {
    url: string;
    filePath: string;
    name: "file" | "image";
    formData?: Record<string, string>;
    header: Record<string, string>;
    reply: "bytes" | "json";
  }): Promise<HttpReply>;
}

/** The user's session as the services need it, read anew for every request. */
export interface Session {
  httpUserInfo: { userName?: string; sessionId?: string; userGuid?: string };
  token: string | null;
  expiry: string | null;
  /** The login reply of the platform socket; its token serves the JSON services. */
  permitReq: { token?: string };
  setToken(renewed: { sid: string; expiry?: string }): void;
}

/** A picked file: its MD5 digest, and twice its path on the phone. */
export interface UploadRecord {
  hash: string;
  name: string;
  url: string;
  file: object;
  seq: "1";
}

export interface Connection {
  http: Http;
  session: Session;
  /** The address of the server that offers a service, up to and with its last "/". */
  base(serverType?: ServerType): string;
  /** The platform has answered that nobody is logged in with this session. */
  onExpired?(): void;
}

/** The fields of the reply or, after a failure, those of the error; none when the reply was empty. */
export type Reply<Service extends ApiDescriptor> = Partial<
  Fields<MessageShape<Service["decode"]>> &
    Fields<Service extends { urlEnum: ServerType } ? InstallationError : QlcsErrorRequest>
>;

/** What a request came to: a status with the bytes, or a failure's message; nothing when it went well without a body. */
interface Outcome {
  status?: number;
  buffer?: Uint8Array;
  errMsg?: string;
  isUnsent?: boolean;
}

type Decode = (schema: DescMessage, bytes: Uint8Array) => object;

const TIMEOUT = 120_000;
/** The status of a reply that is the message "Error", whichever service was asked. */
export const PLATFORM_ERROR = 600;

/** The session's user goes with every request. */
export const withUser = (params: object, { httpUserInfo }: Session): object =>
  Object.keys(httpUserInfo).length ? { ...params, httpUser: httpUserInfo } : params;

/** One encoded message to a service. The time limit is kept here too, as a phone may overrun its own. */
export function postBytes(
  http: Pick<Http, "request">,
  { timeout, ...request }: { url: string; data?: Uint8Array; header: Record<string, string>; timeout: number },
): Promise<HttpReply> {
  const call = http.request({ ...request, method: "POST", timeout: timeout + 2000, reply: "bytes" });
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expired = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      console.warn("请求超时，已中断:", request.url);
      reject({ errMsg: "request:fail timeout" });
      call.abort();
    }, timeout);
  });
  return Promise.race([call.done, expired]).finally(() => clearTimeout(timer));
}

/** The services that take and give Protocol Buffers messages. */
export function protobufClient({ http, session, base, onExpired }: Connection) {
  const tokens = () => ({ "X-Token": session.token ?? "", "X-Expiry": session.expiry ?? "" });

  async function request(url: string, data?: Uint8Array, timeout = TIMEOUT): Promise<Outcome> {
    const header = { "X-Requested-With": "XMLHttpRequest", "Content-Type": "application/octet-stream", ...tokens() };
    return settle(postBytes(http, { url, data, header, timeout }));
  }

  /** A reply may bring a new token for the next request. */
  async function settle(reply: Promise<HttpReply>): Promise<Outcome> {
    try {
      const { statusCode, data, header } = await reply;
      const renewed = Object.fromEntries(Object.entries(header).map(([name, value]) => [name.toLowerCase(), value]));
      if (renewed["x-token"]) session.setToken({ sid: renewed["x-token"], expiry: renewed["x-expiry"] });
      const buffer = data as Uint8Array | undefined;
      if (buffer?.length) return { status: statusCode, buffer };
      return statusCode === 200 ? {} : { status: statusCode };
    } catch (failure) {
      const { errMsg = String(failure), isUnsent } = failure as Outcome;
      return { errMsg, isUnsent };
    }
  }

  /** Installation services fail without a reply that can be read; the platform's own give a record with `errCode`. */
  function responseMessage(
    service: ApiDescriptor,
    outcome: Outcome,
    decode: Decode,
    failed: DescMessage = service.urlEnum ? ErrorSchema : QlcsErrorRequestSchema,
  ): object {
    const { status, buffer, errMsg, isUnsent } = outcome;
    if (isLoggedOut(status)) onExpired?.();
    try {
      if (!buffer) throw new Error(errMsg ?? "The reply is empty");
      const reply = status === 200 ? decode(service.decode, buffer) : readError(status, failed, buffer);
      const { code, errCode } = reply as { code?: number; errCode?: number };
      if (code) console.warn(errorMessage(code));
      if (isLoggedOut(code || errCode)) onExpired?.();
      return reply;
    } catch (failure) {
      if (service.urlEnum) throw Object.assign(failure as Error, { isUnsent, status });
      return illegalResponse(outcome);
    }
  }

  return {
    async post<Service extends ApiDescriptor>(
      service: Service,
      params: MessageInitShape<Service["encode"]>,
      decode: Decode = decodeMessage,
    ): Promise<Reply<Service>> {
      const record = withUser(params, session) as typeof params;
      const body = encodeMessage(service.encode, record);
      const outcome = await request(base(service.urlEnum) + service.url, body, service.timeout);
      return (outcome.status || outcome.errMsg ? responseMessage(service, outcome, decode) : {}) as Reply<Service>;
    },

    /** Sends a file of the phone with the record's other fields as a form. */
    async upload<Service extends ApiDescriptor>(service: Service, record: UploadRecord): Promise<Reply<Service>> {
      const { url: filePath, hash, name, seq, file } = record;
      const formData = { hash, name, seq, file: JSON.stringify(file) };
      const url = base(service.urlEnum) + service.url;
      const reply = http.upload({ url, filePath, name: "file", formData, header: tokens(), reply: "bytes" });
      return responseMessage(service, await settle(reply), decodeMessage, QlcsErrorRequestSchema) as Reply<Service>;
    },
  };
}

function readError(status: number | undefined, schema: DescMessage, buffer: Uint8Array): object {
  if (status !== PLATFORM_ERROR) return decodeMessage(schema, buffer);
  const error = decodeMessage(ErrorSchema, buffer);
  return { ...error, errCode: error.code, errDes: error.desc };
}

function illegalResponse({ status, errMsg = "" }: Outcome): { errCode: number; requestCmdId?: number; data: object } {
  if (status) {
    console.warn("服务端响应异常，HTTP 状态码:", status);
    return { requestCmdId: status === 601 ? 10000 : status, errCode: 998, data: {} };
  }
  if (/request:fail timeout/i.test(errMsg)) {
    console.warn("请求超时:", errMsg);
    return { errCode: 996, data: {} };
  }
  console.warn("请求未获得响应:", errMsg);
  return { errCode: 999, data: {} };
}
