import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { GetDevicePictureUploadStrategyRequestSchema } from "../../protocol/platform/gen/media_pb.ts";
import {
  DeviceFileContentRequestSchema,
  GeneralResponseSchema,
  WebResponseSchema,
} from "../../protocol/platform/gen/recorder_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";
import { Api } from "./api.ts";
import { GetDevicePictureUploadStrategy, GetFileContent, Login } from "./requests.ts";
import { configApiBase, secondGuid, testServer } from "./settings.ts";

const { userName, userGuid } = configApiBase().apiBase;
const nothing = new Uint8Array();
const server = vi.fn<(url: string, request: RequestInit) => Promise<Response>>();
const answer = (status: number, body: Uint8Array | string | null = null) =>
  server.mockImplementation(async () => new Response(body as BodyInit, { status }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", server.mockReset());
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
});

const refusal = { errCode: 7, errDes: "no" };
const like = (fields: object) => expect.objectContaining(fields);

test.each([
  [200, null, { status: 200, data: nothing }, like({ code: 0, message: "" })],
  [204, null, { status: 204, data: nothing }, like({ errCode: 0, errDes: "" })],
  [500, encodeMessage(GeneralResponseSchema, refusal), [like(refusal), 500], like(refusal)],
  [404, "<html>", [undefined, 404], undefined],
])("a reply with status %i", async (status, body, free, decoded) => {
  answer(status, body);
  expect([await Api._freeQequest("/a", nothing), await Api._request("/a", nothing)]).toEqual([free, decoded]);
});

test("a server that never answers is waited for 5 s, or 15 s", async () => {
  server.mockImplementation((_, { signal }) => new Promise((_, reject) => signal?.addEventListener("abort", reject)));
  const began = Date.now();
  const timed = async (request: Promise<unknown>) => [await request, Date.now() - began];
  const ends = Promise.all([timed(Api._request("/a", nothing)), timed(Api._freeQequest("/a", nothing))]);
  await vi.runAllTimersAsync();
  expect(await ends).toEqual([
    [undefined, 5000],
    [[undefined, undefined], 15_000],
  ]);
});

test("the built-in user goes into a request, and no guid or reply into a log", async () => {
  const logs = (["log", "warn"] as const).map((level) => vi.spyOn(console, level));
  const payload = { deviceId: "7", userInfo: { userName: "other" } };
  const bytes = await Api.getUnit8Data(payload, "GetDevicePictureUploadStrategyRequest");
  expect(payload.userInfo).toEqual({ userName, userGuid });
  expect(decodeMessage(GetDevicePictureUploadStrategyRequestSchema, bytes)).toMatchObject(payload);
  await expect(Api.getUnit8Data({}, "QLBluetooth.DeviceFileContentRequest")).rejects.toThrow();

  answer(200, bytes);
  const { decodeBuffer } = await Login("/a", {}, { user: { name: "", guid: "" } });
  expect(decodeBuffer).toEqual({ user: { name: userName, guid: userGuid } });
  expect(logs.flatMap(({ mock }) => mock.calls)).toEqual([
    ["未编译前数据 --->", { deviceId: "7", userInfo: { userName } }],
  ]);
});

test("the two fixed requests reach their services, each with its user", async () => {
  answer(200);
  await GetDevicePictureUploadStrategy({ deviceId: "7" });
  await GetFileContent({ fileUid: "f" });
  const schemas = [GetDevicePictureUploadStrategyRequestSchema, DeviceFileContentRequestSchema] as const;
  const sent = server.mock.calls.map(([url, { body }], index) => [
    url,
    decodeMessage(schemas[index as 0], body as Uint8Array),
  ]);
  expect(sent).toMatchObject([
    [`${testServer}/GetDevicePictureUploadStrategy`, { deviceId: "7", userInfo: { userName, userGuid: secondGuid } }],
    ["/api/protobuf", { fileUid: "f", httpUserInfo: { userName, userGuid } }],
  ]);
  expect(server.mock.calls[0]?.[1]).toMatchObject({
    method: "POST",
    headers: { "Content-Type": "application/x-protobuf" },
  });
});

test("a field of the recorder's schema is written when it is set, also to zero", () => {
  expect([{ code: 0 }, {}].map((reply) => [...encodeMessage(WebResponseSchema, reply)])).toEqual([[8, 0], []]);
});
