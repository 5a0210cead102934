import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { network } from "../../test/network.ts";
import { loginServer, platformAddresses } from "../protocol/platform/address.ts";
import { codes, encodeDeviceSend, encodeLogin, encodeOutSend } from "../protocol/platform/messages.ts";
import { type SamplePlatform, startSamplePlatform } from "../sample/platform/platform.ts";
import { platformServices } from "./client.ts";
import type { Http, Session } from "./http.ts";
import { jsonClient } from "./json.ts";
import { platformSocket } from "./socket.ts";

let platform: SamplePlatform;
beforeAll(async () => {
  platform = await startSamplePlatform();
});
afterAll(() => platform.close());
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const createSession = () => ({
  httpUserInfo: {} as Session["httpUserInfo"],
  token: null as string | null,
  expiry: null as string | null,
  permitReq: {} as { token?: string; userId?: number; companyId?: number },
  setToken({ sid, expiry = null }: { sid: string; expiry?: string | null }) {
    Object.assign(this, { token: sid, expiry });
  },
});

const connect = (session: Session, http: Http = network) =>
  platformServices({ http, session, base: () => `http://127.0.0.1:${platform.port}/` });

/** Logs in as the shell does, over HTTP and then on the socket. */
async function logIn(userName: string) {
  const user = platform.users.find((known) => known.userName === userName);
  const session = createSession();
  const api = connect(session);
  const login = { userName, userPassword: user?.password, platformType: 2 } as const;
  const { sessionId = "", serverInfoResp } = await api.Login(login);
  expect(serverInfoResp?.map(({ serverPort }) => serverPort)).toContain(platform.port);
  session.token = sessionId;
  session.httpUserInfo = { userName, sessionId, userGuid: "" };

  const { socketUrl } = platformAddresses(loginServer({ ip: "127.0.0.1", port: String(platform.port) }));
  const socket = platformSocket(network.socket);
  session.permitReq = await new Promise((resolve) => {
    socket.on(codes.logInReply, resolve);
    socket.open(socketUrl, encodeLogin(login));
  });
  return { api, session, socket, user };
}

test("a manager walks from the root of the tree to a vehicle and looks after it", async () => {
  const { api, session, socket, user } = await logIn("manager");

  const [root] = (await api.getCarTree({ userName: "manager" })) || [];
  expect(root).toMatchObject({ groupType: 0, parentId: 0, TotalDevicesNum: 200, hasChildren: true });
  const levels = (await api.getCarTree({ treeNodeArray: [{ displayLayer: 1, id: root?.id }] })) || [];
  const fleet = levels.find(({ groupType }) => groupType === 1);
  const vehicles = (await api.getCarTree({ treeNodeArray: [{ id: fleet?.id }], channel: false })) || [];
  expect(vehicles).toHaveLength(Number(fleet?.TotalDevicesNum));
  const vehicle = vehicles.find(({ deviceState }) => deviceState);
  expect(vehicle).toMatchObject({ groupType: 2, hasChildren: false, nodeKey: vehicle?.id });

  const deviceId = vehicle?.deviceId ?? "";
  expect((await api.getTreeInfo({ searchType: 2, searchText: deviceId })).treeNodeArray).toMatchObject([
    { deviceId, parentId: fleet?.id },
    { id: fleet?.id },
    { id: fleet?.parentId },
  ]);
  expect((await api.getDeviceDetail({ identifier: vehicle?.deviceName })).deviceNodeList).toMatchObject([
    { current: { nodeName: deviceId, nodeId: vehicle?.id }, deviceState: 1, maxChn: 4 },
  ]);
  expect((await api.getDeviceLastGpsCache({ deviceId: [deviceId] })).gpsInfo).toMatchObject([{ deviceState: 1 }]);
  expect(await api.getCarTree({ treeNodeArray: [{ id: 4711 }] })).toBe(false);

  const { userId = 0, companyId = 0 } = session.permitReq;
  const { data } = await api.getUserInfo({ userId, companyId });
  expect(data).toMatchObject({ code: 200, data: { permissionIds: user?.permissionIds } });
  await api.setUserInfo({ ...data?.data, permissionIds: [], style: { app: { defaultMap: "osm" } } });
  expect((await api.getUserInfo({ userId, companyId })).data?.data).toMatchObject({
    permissionIds: user?.permissionIds,
    style: { app: { defaultMap: "osm" } },
  });
  expect((await api.getInfo({ name: "nobody" })).data?.code).toBe(1013);
  expect((await api.uploadDriverImage({ tempFilePaths: ["a.jpg"] })).data?.code).toBe(200);
  expect((await api.getCompanyList({})).setupCompanyList?.[0]).toMatchObject({ id: 1 });
  const picture = { hash: "abc", name: "a.jpg", url: "a.jpg", file: { path: "a.jpg", size: 7 }, seq: "1" } as const;
  expect(await api.uploadSingleChunkFile(picture)).toMatchObject({ fileName: "abc.jpg" });
  socket.close();
});

test("a dispatcher sees one fleet, and its recorders only take settings from those who may", async () => {
  const dispatcher = await logIn("dispatcher");
  const installer = await logIn("installer");
  const [root, ...vehicles] = (await dispatcher.api.getCarTree({ userName: "dispatcher" })) || [];
  expect(root).toMatchObject({ groupType: 5, TotalDevicesNum: vehicles.length });
  const foreign = platform.vehicles.find(({ fleet }) => fleet.id !== root?.id);
  expect((await dispatcher.api.getDeviceDetail({ identifier: foreign?.deviceId })).deviceNodeList).toBeUndefined();

  const send = ({ socket }: typeof installer, frame: Uint8Array) =>
    new Promise((resolve) => {
      const off = socket.on(codes.setResult, ({ result }) => {
        off();
        resolve(result);
      });
      socket.send(frame);
    });
  const wakeUp = (deviceId = "") =>
    encodeDeviceSend({ textIssuedCont: [{ deviceId, textMark: [3], textContent: "$WAKEUP15" }] });
  const online = vehicles.find(({ deviceState }) => deviceState)?.deviceId;
  expect(await send(dispatcher, wakeUp(online))).toBe(30);
  expect(await send(installer, wakeUp(online))).toBe(0);
  expect(await send(installer, wakeUp(vehicles.find(({ deviceState }) => !deviceState)?.deviceId))).toBe(999);

  const cutFuel = { userName: "installer", command: 1, deviceId: online };
  expect(await send(installer, encodeOutSend({ ...cutFuel, password: "wrong" }))).toBe(1004);
  expect(await send(installer, encodeOutSend({ ...cutFuel, password: installer.user?.digest }))).toBe(0);
  const recorder = platform.vehicles.find(({ deviceId }) => deviceId === online)?.recorder;
  expect(recorder?.query("$FUELANDELECTSTATUS")).toBe("$FUELANDELECTSTATUS,1,0;");
  dispatcher.socket.close();
  installer.socket.close();
});

test("logins that are refused, and sessions that have ended", async () => {
  const session = createSession();
  const api = connect(session);
  expect(await api.Login({ userName: "manager", userPassword: "wrong" })).toMatchObject({ errCode: 673 });
  expect(await api.Login({ userName: "manager", userPassword: "" })).toMatchObject({ errCode: 673 });
  expect(await api.getCompanyList({})).toMatchObject({ code: 10002 });

  const [user] = platform.users;
  if (user) platform.loginCodes.set("code", user);
  const { username, password } = await api.getTokenPwd({ token: "code" });
  expect(await api.getTokenPwd({ token: "code" })).toMatchObject({ errCode: 10002 });
  session.token = (await api.Login({ userName: username, encryptedPwd: password })).sessionId ?? null;
  expect(await api.searchDevice({ searchText: "0139" })).toHaveProperty("devicesArray");
  expect(session.expiry).toMatch(/^\d{4}-/);

  platform.sessions.clear();
  expect(await api.searchDevice({ searchText: "0139" })).toMatchObject({ errCode: 1008 });
  expect((await api.getUserInfo({ userId: 1, companyId: 1 })).data).toEqual({ code: 1008 });
});

const html = new TextEncoder().encode("<html>");
test.each([
  ["a time-out", { errMsg: "request:fail timeout" }, { errCode: 996, data: {} }],
  ["no connection", { errMsg: "request:fail" }, { errCode: 999, data: {} }],
  ["a proxy's page", { statusCode: 502, data: html, header: {} }, { errCode: 998, requestCmdId: 502, data: {} }],
  [
    "an error without a body",
    { statusCode: 503, data: undefined, header: {} },
    { errCode: 998, requestCmdId: 503, data: {} },
  ],
  ["status 601", { statusCode: 601, data: html, header: {} }, { errCode: 998, requestCmdId: 10000, data: {} }],
  ["a damaged reply", { statusCode: 200, data: html, header: {} }, { errCode: 998, requestCmdId: 200, data: {} }],
])("%s gives the platform's callers an error code, and fails a call of the installation services", async (...row) => {
  const [, outcome, expected] = row;
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const done = () => ("errMsg" in outcome ? Promise.reject(outcome) : Promise.resolve(outcome));
  const api = connect(createSession(), { ...network, request: () => ({ done: done(), abort: () => {} }) });
  expect(await api.Login({})).toEqual(expected);
  const { statusCode: status } = { statusCode: undefined, ...outcome };
  await expect(api.getCompanyList({})).rejects.toMatchObject({ status });
});

test("a login ends after ten seconds, a reply may renew the token, and an empty one is an empty record", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const session = createSession();
  let aborted = 0;
  const silent = { done: new Promise<never>(() => {}), abort: () => aborted++ };
  const login = connect(session, { ...network, request: () => silent }).Login({});
  await vi.advanceTimersByTimeAsync(9999);
  expect(aborted).toBe(0);
  await vi.advanceTimersByTimeAsync(1);
  expect(await login).toMatchObject({ errCode: 996 });
  expect(aborted).toBe(1);

  const reply = { statusCode: 200, data: new Uint8Array(), header: { "X-Token": "new" } };
  const request = vi.fn((_options: Parameters<Http["request"]>[0]) => ({ done: Promise.resolve(reply), abort() {} }));
  const api = connect(session, { ...network, request });
  expect(await api.getCompanyList({})).toEqual({});
  await api.searchDevice({ searchText: "1" });
  expect(request.mock.lastCall?.[0]).toMatchObject({ header: { "X-Token": "new", "X-Expiry": "" }, timeout: 122_000 });
});

test("the flat vehicle list, the check of a serial number, and a JSON request with its status", async () => {
  const { api, session, socket } = await logIn("manager");
  socket.close();
  const [{ deviceId = "", deviceSn: sn = "" } = {}] = platform.vehicles;
  expect((await api.getCarTree1(session.httpUserInfo)).children?.[0]).toMatchObject({ deviceId });
  expect(await api.validSnQuery({ sn })).toMatchObject({ deviceId, sn });
  expect(await api.searchSN({ sn: "unknown" })).toMatchObject({ code: 10545 });

  const { userId, companyId } = session.permitReq;
  const ask = (port: number) =>
    jsonClient({ http: network, session, base: () => `http://127.0.0.1:${port}/` }).sendRequest("api/v1/user/info", {
      userId,
      companyId,
    });
  expect(await ask(platform.port)).toMatchObject({ status: 200, data: { code: 200 } });
  expect(await ask(1)).toEqual({});
});
