// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { ProtobufHelper } from "../../protocol/platform/codec.ts";
import { resBuffer } from "../../protocol/platform/frame.ts";
import { codes, encodeLogin, gobalPant } from "../../protocol/platform/messages.ts";
import { Refused } from "../../sample/platform/answers.ts";
import { commandSession } from "../../sample/platform/commands.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";
import { type ServerRecord, useOnlineUserStore } from "../host/userStore.ts";
import { carApi } from "./carApi.ts";
import { callService, http } from "./http.ts";
import { mediaApi } from "./mediaApi.ts";
import { postAN } from "./postAN.ts";
import { useRequestLog } from "./requestLog.ts";

test("the last server of a type is asked, by TLS behind a secure port; without one nobody is", async () => {
  const page = await openOnlinePage("");
  const user = useOnlineUserStore();
  const server = { serverType: 6, serverIp: "b", serverPort: 8000, serverHttpsPort: 9000 } as ServerRecord;
  user.serverList = [{ ...server, serverIp: "a" }, server];
  const address = () => http.encodeServerInfo({ url: "Tree", urlEnum: "ReqServerUserManage" });
  expect(address()).toBe("http://b:8000/Tree");
  user.httpInfo.port = "8365";
  expect(address()).toBe("https://b:9000/Tree");
  page.asked.length = 0;
  expect([await callService("getRegister", {}), page.asked]).toEqual([false, []]);
});

test.each([
  ["Tree", {}, ["userInfo", "userName", "sessionId", "userGuid", "httpUser", "guid"]],
  ["UserLoginQL", {}, ["userInfo", "httpUser", "guid"]],
  ["Tree", { userInfo: {} }, ["userInfo", "httpUser", "guid"]],
])("a request to %s with %j gets the identity as %j", async (url, params, members) => {
  await openOnlinePage("");
  http.encodeData(params, "GetUserTreeNodesRequest", url);
  expect(Object.keys(params)).toEqual(members);
});

test.each([
  [600, ProtobufHelper.encode({ code: 7, desc: "no" }, "Error"), { errCode: 7, errDes: "no" }],
  [204, ProtobufHelper.encode({ errCode: 9 }, "QlcsErrorRequest"), { errCode: 9 }],
  [200, Uint8Array.of(0x0a, 0x7f), {}],
  [502, new TextEncoder().encode("<html></html>"), { isUnsent: false }],
  [503, new Uint8Array(), { isUnsent: false }],
])("the status %i is read as its message", async (statusCode, data, reply) => {
  await openOnlinePage("");
  vi.mocked(phoneNetwork.request).mockReturnValue({
    done: Promise.resolve({ statusCode, data, header: {} }),
    abort() {},
  });
  expect(await callService("getCarTree", {})).toMatchObject(reply);
});

test("a form is posted with the mark between its parts; a refusal gives nothing", async () => {
  await openOnlinePage("");
  const request = vi.mocked(phoneNetwork.request);
  const params = new FormData();
  params.append("name", "photo");
  const upload = (statusCode: number) => {
    request.mockReturnValue({ done: Promise.resolve({ statusCode, data: "", header: {} }), abort() {} });
    return http.upload({ url: "Upload", urlEnum: "ReqServerUserManage", params });
  };
  expect([await upload(200), await upload(500)]).toMatchObject([{ statusCode: 200 }, undefined]);
  const { header, data } = request.mock.lastCall?.[0] ?? {};
  expect(new TextDecoder().decode(data as Uint8Array)).toContain(
    `--${header?.["Content-Type"]?.split("boundary=")[1]}`,
  );
});

test("an expired session is renewed once for all who hear of it, and what changes nothing is asked once more", async () => {
  const { platform, asked, pass, text } = await openOnlinePage("");
  const refused = { errCode: 1008, hasFailed: true };
  const download = { deviceId: "1", taskIds: [] } as never;
  platform.sessions.clear();
  asked.length = 0;
  const replies = await Promise.all([
    callService("getDeviceDetail", { identifier: "137 BMF 02" }),
    mediaApi.getDownloadStatus({ taskIds: [] }),
    callService("addDeviceBySn", { deviceSn: "1" }),
    mediaApi.createDownloadTask(download),
  ]);
  expect(replies).toMatchObject([{ deviceNodeList: [{}] }, { data: { code: 200 } }, refused, undefined]);
  expect(asked.filter((name) => name === String(codes.logIn))).toHaveLength(1);
  expect(asked.filter((name) => /AddDevice|create/.test(name))).toHaveLength(2);

  Object.assign(platform.users[0] ?? {}, { digest: "changed" });
  await pass(60_000);
  platform.sessions.clear();
  for (let tries = 0; tries < 2; tries++) expect(await carApi.getCarTree({ treeNodeArray: [] })).toMatchObject(refused);
  expect(asked.filter((name) => name === String(codes.logIn))).toHaveLength(2);
  await pass();
  expect(text()).toContain("Please log out and log in again");
});

test("a platform that refuses new sessions too isn't asked for one over and over", async () => {
  const { platform, asked, pass } = await openOnlinePage("");
  const use = vi.spyOn(platform.sessions, "use").mockReturnValue(undefined);
  const find = () => callService("getDeviceDetail", { identifier: "137 BMF 02" });
  asked.length = 0;
  for (let tries = 0; tries < 5; tries++) expect(await find()).toMatchObject({ errCode: 1008 });
  expect(asked.filter((name) => name === String(codes.logIn))).toHaveLength(1);
  use.mockRestore();
  platform.sessions.clear();
  await pass(60_000);
  expect(await find()).toMatchObject({ deviceNodeList: [{}] });
});

test("a login to a platform that has a fault is repeated, and the session goes on meanwhile", async () => {
  const { platform, cutLine, mendLine, pass } = await openOnlinePage("");
  const open = vi.spyOn(platform.sessions, "open").mockImplementation(() => {
    throw new Refused(10005);
  });
  cutLine();
  mendLine();
  await pass(10_000);
  expect([open.mock.calls.length, useOnlineUserStore().isLoggedIn]).toEqual([2, true]);
  open.mockRestore();
  await pass(10_000);
  expect(await callService("getDeviceDetail", { identifier: "137 BMF 02" })).toMatchObject({ deviceNodeList: [{}] });
});

test("an expired session is renewed also after the platform has closed the socket for good", async () => {
  const { platform, cutLine, mendLine, pass } = await openOnlinePage("");
  cutLine("close");
  await pass(30_000);
  mendLine();
  platform.sessions.clear();
  const taken = vi.fn();
  callService("getDeviceDetail", { identifier: "137 BMF 02" }).then(taken);
  await pass(1000);
  expect(taken.mock.lastCall).toMatchObject([{ deviceNodeList: [{}] }]);
});

test.each([
  [800, 0],
  [801, 1],
])("with %i of 1000 bytes in use the request log is cleared %i times", async (usage, times) => {
  const deleteDatabase = vi.fn();
  vi.stubGlobal("indexedDB", { deleteDatabase });
  vi.stubGlobal("navigator", { storage: { estimate: async () => ({ usage, quota: 1000 }) } });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await useRequestLog().log({ url: "Tree", errorMsg: "" })).toBe(false);
  await new Promise(setImmediate);
  expect(deleteDatabase).toHaveBeenCalledTimes(times);
});

test("device commands go over the published socket, and their answers to the page's callbacks", async () => {
  const { platform, host } = await openOnlinePage("");
  const answer = commandSession(platform);
  const send = (frame: Uint8Array) => {
    const { code = 0, body } = resBuffer(frame);
    for (const data of answer(code, body)) postAN.getMessage({ data });
  };
  const heard: string[] = [];
  host.callJSResult = host.callJSResult_Status = (text: string) => heard.push(text);
  Object.assign(globalThis, { clientWs: { send }, url: "platform" });

  send(encodeLogin({ userName: "dispatcher", userPassword: "dispatcher-2024" }));
  postAN.ANsendSetting("$FUELANDELECTSTATUS,1,0");
  send(encodeLogin({ userName: "manager", userPassword: "manager-2024" }));
  postAN.ANsendSetting("$FUELANDELECTSTATUS,1,0");
  postAN.getCmd("$FUELANDELECTSTATUS");
  expect(heard).toEqual(["Fail", "Success", "$FUELANDELECTSTATUS,1,0;"]);
  expect(postAN.getMessage({ data: gobalPant() })).toBe(false);
});
