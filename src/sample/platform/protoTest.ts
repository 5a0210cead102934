import { GeneralResponseSchema, HttpUserInfoSchema } from "../../protocol/platform/gen/recorder_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";

export const PROTO_TEST_PATH = "GetUserOnOffLineDevicesWithGps";

/** The first request of the Protocol Buffers test page: its user comes back when the access guid is right. */
export function answerProtoTest(body: Uint8Array) {
  const user = readUser(body);
  if (user && user.userGuid === import.meta.env.VITE_PROTO_TEST_GUID) {
    return { status: 200, body: encodeMessage(HttpUserInfoSchema, user) };
  }
  const error = user ? { errCode: 401, errDes: "Unknown access guid" } : { errCode: 400, errDes: "Not this request" };
  return { status: 500, body: encodeMessage(GeneralResponseSchema, error) };
}

function readUser(body: Uint8Array) {
  try {
    return decodeMessage(HttpUserInfoSchema, body);
  } catch {
    return undefined;
  }
}
