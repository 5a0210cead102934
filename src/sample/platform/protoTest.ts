import type { IncomingHttpHeaders } from "node:http";
import { GeneralResponseSchema, HttpUserInfoSchema } from "../../protocol/platform/gen/recorder_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";

export const PROTO_TEST_PATH = "GetUserOnOffLineDevicesWithGps";

/** The page asks from its own origin. */
const headers = { "access-control-allow-origin": "*", "access-control-allow-headers": "content-type" };

/** The first request of the Protocol Buffers test page: its user comes back when the access guid is right. */
export function answerProtoTest(sent: IncomingHttpHeaders, body: Uint8Array) {
  if (sent["access-control-request-method"]) return { status: 204, body: "", headers };
  const user = readUser(body);
  if (user && user.userGuid === import.meta.env.VITE_PROTO_TEST_GUID) {
    return { status: 200, body: encodeMessage(HttpUserInfoSchema, user), headers };
  }
  const error = user ? { errCode: 401, errDes: "Unknown access guid" } : { errCode: 400, errDes: "Not this request" };
  return { status: 500, body: encodeMessage(GeneralResponseSchema, error), headers };
}

function readUser(body: Uint8Array) {
  try {
    return decodeMessage(HttpUserInfoSchema, body);
  } catch {
    return undefined;
  }
}
