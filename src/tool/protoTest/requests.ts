import { type JsonValue, toJson } from "@bufbuild/protobuf";
import {
  GetDevicePictureUploadStrategyRequestSchema,
  GetDevicePictureUploadStrategyResponseSchema,
} from "../../protocol/platform/gen/media_pb.ts";
import { DeviceFileContentRequestSchema, GeneralResponseSchema } from "../../protocol/platform/gen/recorder_pb.ts";
import { encodeMessage } from "../../protocol/platform/messages.ts";
import { Api } from "./api.ts";
import { demoDecoder, encodeDemo } from "./demoMessage.ts";
import type { Sample } from "./sample.ts";
import { configApiBase, testServer } from "./settings.ts";

// Replies hold a user's guid, so none of these requests logs one.

const { apiBase } = configApiBase();

/** Posts one sample's values and reads the reply by the other's shape. Without a reply there is no status. */
export async function Login(
  url: string,
  request: Sample,
  structure: Sample,
): Promise<{ decodeBuffer?: JsonValue; status?: number }> {
  const reply = await Api._freeQequest(url, encodeDemo(request));
  if (Array.isArray(reply)) {
    const [error, status] = reply;
    return { decodeBuffer: error && toJson(GeneralResponseSchema, error), status };
  }
  const decode = demoDecoder(structure);
  return { decodeBuffer: reply.status === 200 ? decode(reply.data) : {}, status: reply.status };
}

/** No application imports this. */
export async function GetDevicePictureUploadStrategy(data: { deviceId: string }): Promise<void> {
  const body = Api.getUnit8Data2(data, GetDevicePictureUploadStrategyRequestSchema);
  const url = `${testServer}/GetDevicePictureUploadStrategy`;
  await Api._request(url, body, GetDevicePictureUploadStrategyResponseSchema);
}

/** No application imports this. */
export async function GetFileContent({ fileUid }: { fileUid: string }): Promise<void> {
  const httpUserInfo = { userName: apiBase.userName, userGuid: apiBase.userGuid };
  const body = encodeMessage(DeviceFileContentRequestSchema, { httpUserInfo, fileUid });
  await Api._request(`${apiBase.url}/api/protobuf`, body);
}
