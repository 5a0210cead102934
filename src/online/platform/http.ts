import type { DescMessage, MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import { PLATFORM_ERROR, postBytes } from "../../platform/http.ts";
import { packForm } from "../../protocol/multipart.ts";
import { isSecure } from "../../protocol/platform/address.ts";
import { camel, type MessageRef, ProtobufHelper } from "../../protocol/platform/codec.ts";
import { isGatewayFault, isLoggedOut, isRefused } from "../../protocol/platform/errorMessage.ts";
import {
  type QlcsErrorRequest,
  QlcsErrorRequestSchema,
  RequestServerType,
} from "../../protocol/platform/gen/platform_pb.ts";
import type { Fields } from "../../protocol/platform/messages.ts";
import { type ServerType, services } from "../../protocol/platform/services.ts";
import { pageSettings, serverIpType } from "../host/receiver.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { network } from "./network.ts";
import { type Answer, HttpLogger } from "./requestLog.ts";
import { inSession } from "./session.ts";

interface Address {
  url: string;
  urlEnum?: ServerType;
}

/** A row of the table of services, with the request's fields. */
interface Request<Decode extends MessageRef> extends Address {
  encode?: MessageRef;
  decode: Decode;
  params?: object;
  /** Reads the reply in place of the usual decoder. */
  read?(schema: DescMessage, bytes: Uint8Array): object;
}

/** The fields of the reply or those of the error; none when nothing came that can be read. */
export type Reply<Decode extends MessageRef> = Partial<
  (Decode extends DescMessage ? Fields<MessageShape<Decode>> : Record<string, unknown>) &
    Fields<QlcsErrorRequest> & {
      time: string;
      /** Tells a request that has failed from one whose answer is empty. */
      hasFailed: boolean;
      /** Nothing has left: the platform knows of nothing. */
      isUnsent: boolean;
    }
>;

const TIMEOUT = 60_000;
const LOGIN_EXPIRED = 1008;

/** Services in whose requests `userName` and the like don't mean the user who asks. */
const ABOUT_USERS = [
  "UserLogin",
  "SearchUserInfo",
  "GetUserAssignDevices",
  "GetUserCanAssignDevices",
  "clientServer/token/apply",
  "clientServer/token/getLatestValidRecord",
];

function serverOf(type: ServerType) {
  return useOnlineUserStore().serverList.findLast(({ serverType }) => serverType === RequestServerType[type]);
}

class ProtobufHttp extends HttpLogger {
  /** A service's address; its bare path when the platform has named no such server. */
  encodeServerInfo({ url, urlEnum }: Address): string {
    const server = urlEnum && serverOf(urlEnum);
    if (!server) return url;
    const host = pageSettings.serverIp === serverIpType.SERVER_INNER_IP ? server.serverInnerIp : server.serverIp;
    if (isSecure(useOnlineUserStore().httpInfo.port)) return `https://${host}:${server.serverHttpsPort}/${url}`;
    return `http://${host}:${server.serverPort}/${url}`;
  }

  /** Adds the user's identity to the record, in every form that a message may have for it. */
  encodeData(params: object | undefined, message: MessageRef = "", url = ""): Uint8Array {
    if (params) {
      const identity = { ...useOnlineUserStore().httpUserInfo };
      if (!Reflect.get(params, "userInfo")) {
        const isAboutUsers = ABOUT_USERS.some((path) => url.includes(path));
        Object.assign(params, { userInfo: identity }, !isAboutUsers && identity);
      }
      Object.assign(params, { httpUser: identity, guid: identity.userGuid });
    }
    return ProtobufHelper.encode(camel(params ?? {}), message);
  }

  setHeaders() {
    return { "Content-Type": "application/x-protobuf" };
  }

  /** Never rejects for a request that fails. False, without a request, when there is no server to ask. */
  post<Decode extends MessageRef>(
    request: Request<Decode>,
    failed: MessageRef = QlcsErrorRequestSchema,
  ): Promise<Reply<Decode> | false> {
    if (!request.urlEnum) return this.send(network(), request, failed);
    // Each request gets the identity of its own session.
    const own = () => ({ ...request, params: request.params && { ...request.params } });
    return inSession(
      request.url,
      (http) => this.send(http, own(), failed),
      (reply) => reply !== false && isLoggedOut(reply.errCode),
    );
  }

  private async send<Decode extends MessageRef>(
    http: ReturnType<typeof network>,
    request: Request<Decode>,
    failed: MessageRef,
  ): Promise<Reply<Decode> | false> {
    const user = useOnlineUserStore();
    const hasEnded = request.urlEnum && !user.isLoggedIn && !user.isLoggingIn;
    if (hasEnded) return { errCode: LOGIN_EXPIRED, hasFailed: true } as Reply<Decode>;
    const url = this.encodeServerInfo(request);
    if (!url || (request.urlEnum && !serverOf(request.urlEnum))) return false;
    const data = this.encodeData(request.params, request.encode, request.url);
    const answer = await postBytes(http, { url, data, header: this.setHeaders(), timeout: TIMEOUT }).then(
      ({ statusCode, data }): Answer => ({ status: statusCode, buffer: data as Uint8Array }),
      ({ isUnsent }: Answer): Answer => ({ isUnsent }),
    );

    const message = answer.status === 200 ? request.decode : answer.status === PLATFORM_ERROR ? "Error" : failed;
    const reply = ProtobufHelper.decode(answer.buffer, message, request.read);
    this.addHttpLog(request, answer, reply);
    if (answer.status === 200) return reply as Reply<Decode>;
    if (answer.status !== PLATFORM_ERROR) {
      const refusal = isRefused(answer.status) && { errCode: answer.status };
      const isUnsent = isGatewayFault(answer.status) ? false : answer.isUnsent;
      return { ...refusal, ...reply, hasFailed: true, isUnsent } as Reply<Decode>;
    }
    const { code, desc, time } = reply as { code?: number; desc?: string; time?: string };
    return { errCode: code, errDes: desc, time, hasFailed: true } as Reply<Decode>;
  }

  /** Posts a form; nothing comes back when that fails. */
  async upload(request: Address & { params: FormData }) {
    const packed = await packForm(request.params);
    const url = this.encodeServerInfo(request);
    const reply = await postBytes(network(), { url, ...packed, timeout: TIMEOUT }).catch(() => undefined);
    return reply && reply.statusCode < 300 ? reply : undefined;
  }
}

export const http = new ProtobufHttp();

type Services = typeof services;

/** Asks a service of the table, on the server for user management unless its row names another. */
export function callService<Name extends keyof Services>(
  name: Name,
  params: MessageInitShape<Services[Name]["encode"]>,
): Promise<Reply<Services[Name]["decode"]> | false> {
  return http.post<Services[Name]["decode"]>({
    urlEnum: "ReqServerUserManage",
    ...services[name],
    params,
  });
}
