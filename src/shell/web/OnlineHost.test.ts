// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { hosted } from "../../../test/fakeFrame.ts";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { settled } from "../../../test/settled.ts";
import { phone as current } from "../../phone/phone.ts";
import {
  type GeneralACKResultType,
  JTDeviceGeneralACKResponseSchema,
  QlcsErrorRequestSchema,
  SetTextIssuedRequestSchema,
} from "../../protocol/platform/gen/platform_pb.ts";
import {
  GetDeviceConfigByTextRequestSchema,
  GetDeviceConfigByTextResponseSchema,
} from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { closeVideoStream, getCarTree, stopVoip } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { saveLogin } from "../storage/logins.ts";
import { session } from "../storage/storage.ts";
import { loadTexts, t } from "../texts.ts";
import OnlineHost from "./OnlineHost.vue";

// Vitest lifts these mocks above the imports, so OnlineHost.vue already gets the replaced frame.
// `hosted` then plays the application inside it: it loads, posts messages and keeps the calls made
// to it.
vi.mock("../../phone/browser/WebFrame.vue", () => import("../../../test/fakeFrame.ts"));
vi.mock("../platform/services.ts", () => ({
  closeVideoStream: vi.fn(),
  stopVoip: vi.fn(async () => ({})),
  getCarTree: vi.fn(),
}));

const user = () => useUserStore();
let phone: ReturnType<typeof useFakePhone>;
let app: ReturnType<typeof mounted>;

// The order matters: the stores can be used only once a Pinia is active, and the fresh one keeps a
// device or a login of one test out of the next.
beforeEach(async () => {
  vi.useFakeTimers();
  phone = useFakePhone();
  await loadTexts("en");
  setActivePinia(createPinia());
  useAppStore().SET_APP_TYPE(3);
  useCarStore().setDeviceData({ deviceId: "70001" });
});

/**
 * Mounting doesn't run the page's load hook here, so it is called by hand, as the phone would do
 * it with the path of the page.
 */
async function open() {
  app = mounted(OnlineHost);
  phone.page.load?.({ path: "rtl" });
  await settled();
}

test("the application gets the shell's state whenever it has loaded", async () => {
  session.set("serverList", [{ serverIp: "a" }]);
  await saveLogin("httpInfo", { username: "u", password: "p", platformType: 2, ip: "a", port: "1", isRemember: true });
  await open();
  expect(phone.loading).toBe(true);
  hosted.load();
  expect(phone.loading).toBe(false);
  const [[name, message] = []] = hosted.takeCalls();
  expect([name, message]).toMatchObject([
    "receiveDataFromApp",
    {
      code: 60000,
      body: { serverList: [{ serverIp: "a" }], httpInfo: { password: "p" }, collectInfo: [], appType: "app" },
    },
  ]);
  // The device changes between two loads of the frame. The second message has to carry 70002, so
  // the state must be put together at each load and not kept from the first.
  useCarStore().setDeviceData({ deviceId: "70002" });
  hosted.load();
  expect(hosted.takeCalls()).toMatchObject([["receiveDataFromApp", { body: { deviceData: { deviceId: "70002" } } }]]);

  // The lists arrive as JSON text and go back parsed: "[1]" returns as collectInfo [1]. They have
  // to outlast the frame's reload and also the page itself, which is unmounted and opened anew
  // below.
  hosted.post(
    { code: 70006, body: { arr: "[1]" } },
    { code: 70007, body: { arr: "[2]" } },
    { code: 70008, body: { arr: "[3]" } },
  );
  const kept = { body: { collectInfo: [1], searchList: [2], allTreeNode: [3] } };
  hosted.load();
  expect(hosted.takeCalls()[0]?.[1]).toMatchObject(kept);
  app.unmount();
  await open();
  hosted.load();
  expect(hosted.takeCalls()[0]?.[1]).toMatchObject(kept);
});

test("a root of the tree that was lost at the login is asked for again, and awaited for a while", async () => {
  session.set("serverList", [{ serverIp: "a" }]);
  const roots: unknown[] = [];
  // The first answer never comes, the second after 6000 ms, and the frame loads 10 s after the
  // opening. A lost answer must still leave an object as rootNode, while the slow one has to be in
  // the state by then.
  for (const answer of [new Promise(() => {}), new Promise((resolve) => setTimeout(resolve, 6000, [{ id: 7 }]))]) {
    vi.mocked(getCarTree).mockReturnValueOnce(answer as never);
    await open();
    await settled(10_000);
    hosted.load();
    roots.push(hosted.takeCalls()[0]?.[1]);
    app.unmount();
  }
  expect(roots).toMatchObject([{ body: { rootNode: {} } }, { body: { rootNode: { id: 7 } } }]);
});

test("a full storage keeps neither servers nor login from the application", async () => {
  // Nothing can be read back from a full storage, so the state has to come from the user store in
  // memory. The halves of the account, userInfo and serve, are merged into the one flat httpInfo.
  phone.storageFull = true;
  const user = useUserStore();
  user.serverList = [{ serverIp: "a" }];
  user.account = { userInfo: { username: "u", password: "p", platformType: 1 }, serve: { ip: "a", port: "1" } };
  await open();
  hosted.load();
  const httpInfo = { username: "u", password: "p", platformType: 1, ip: "a", port: "1" };
  expect(hosted.takeCalls()[0]?.[1]).toMatchObject({ body: { serverList: [{ serverIp: "a" }], httpInfo } });
});

test("without a server list there is nothing to start with", async () => {
  await open();
  expect([phone.toasts, phone.loading]).toEqual([[t("host.noServer")], false]);
});

test("device commands go through the platform, and each answer comes once", async () => {
  const platform = useWebsocketStore();
  // Opens a new socket and throws away what the login itself has sent over it, so that `sent`
  // begins with the commands of the application.
  const logIn = () => {
    platform.init({ url: "ws://fleet/ws", user: {} });
    phone.sockets.at(-1)?.emit("open");
    phone.sockets.at(-1)?.sent.splice(0);
  };
  logIn();
  const [first] = phone.sockets;
  await open();
  hosted.post({ code: 70011, body: { type: 0, send: "$BUS" } }, { code: 70011, body: { type: 1, send: "$BUS,1" } });
  hosted.post({ code: 70011, body: { type: 2, send: "$BUS" } });
  // Type 0 becomes a query and type 1 a setting. Type 2 must send nothing, which is why `rest` is
  // empty after three posts.
  const [query, setting, ...rest] = first?.sent ?? [];
  expect(rest).toEqual([]);
  expect(decodeData(query as Uint8Array, GetDeviceConfigByTextRequestSchema)).toMatchObject({
    code: codes.queryText,
    body: { deviceId: "70001", configParam: "$BUS" },
  });
  expect(decodeData(setting as Uint8Array, SetTextIssuedRequestSchema)).toMatchObject({
    code: codes.setText,
    body: { textIssuedCont: [{ deviceId: "70001", textMark: [3], textContent: "$BUS,1" }] },
  });

  hosted.post({ code: 70011, body: { type: 1, send: "$BUS,2" } });
  const reply = encodeData(codes.textReply, { configStr: '$BUS,"1";' }, GetDeviceConfigByTextResponseSchema);
  const result = (code: GeneralACKResultType) =>
    encodeData(codes.setResult, { result: code }, JTDeviceGeneralACKResponseSchema);
  // Two settings are out by now, so both results find their owner: 0 gives Success, 2 gives Fail.
  // The last message is the start of a result with a stray byte behind it; it can't be decoded and
  // must not reach the application.
  for (const bytes of [reply, result(0), result(2), Uint8Array.of(...result(0).slice(0, 12), 0xff)]) {
    first?.emit("message", bytes);
  }
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult", '{"cmdText":"$BUS,\\"1\\";"}'],
    ["callJSResult_Status", '{"cmdText":"Success"}'],
    ["callJSResult_Status", '{"cmdText":"Fail"}'],
  ]);
  // A refused query still gets an answer, with an empty text, so that the application doesn't go
  // on waiting; the reason is shown to the user as a toast.
  const refusal = { requestCmdId: codes.queryText, errCode: 10546 };
  first?.emit("message", encodeData(codes.error, refusal, QlcsErrorRequestSchema));
  expect([hosted.takeCalls(), phone.toasts.at(-1)]).toEqual([
    [["callJSResult", '{"cmdText":""}']],
    "The device is offline",
  ]);

  // After the second login there are two sockets, and both emit the same reply. One call may come
  // of it, and none at all once the page is unmounted.
  logIn();
  for (const { emit } of phone.sockets) emit("message", reply);
  expect(hosted.takeCalls()).toHaveLength(1);
  app.unmount();
  for (const { emit } of phone.sockets) emit("message", reply);
  expect(hosted.calls).toEqual([]);
});

test("a snapshot is saved when all its pieces are there, in any order", async () => {
  await open();
  // The 25 characters make 36 characters of base64, so the three pieces hold 12 each: 0 to 11, 12
  // to 23 and 24 to 35.
  const picture = btoa("a picture in three pieces");
  const piece = (index: number, fileName = "snapshot_CH1.jpg") => ({
    code: 70017,
    body: { fileName, index, total: 3, chunk: picture.slice(index * 12, index === 2 ? undefined : (index + 1) * 12) },
  });
  // Piece 0 comes twice, so three messages have arrived but only two different pieces; counting
  // messages would save a broken picture. The piece of other.jpg in between must not fill the gap
  // either: pieces are gathered by file name.
  hosted.post(piece(2), piece(0), piece(0));
  hosted.postTogether(piece(0, "other.jpg"), piece(1));
  await settled();
  expect(new TextDecoder().decode(phone.files.get("_doc/snapshot_CH1.jpg"))).toBe("a picture in three pieces");
  expect(phone.saved).toEqual(["_doc/snapshot_CH1.jpg"]);
  expect(hosted.takeCalls()).toEqual([["callJSResult_snapshot", { code: 200, msg: "保存成功" }]]);

  // Piece 0 of other.jpg has waited for more than a minute and is forgotten. The two that follow
  // therefore don't complete the picture, and no result is told.
  vi.advanceTimersByTime(60_001);
  hosted.post(piece(1, "other.jpg"), piece(2, "other.jpg"));
  await settled();
  expect(hosted.calls).toEqual([]);
});

// The first two names would lead out of the `_doc/` folder, the third body has no name, and the
// chunk of the last is a number. Each must be answered with code 500 before any file is written.
test.each([
  [{ fileName: "../a.jpg", chunk: "AAAA" }],
  [{ fileName: "..", chunk: "AAAA" }],
  [{ chunk: "AAAA" }],
  [{ fileName: "a.jpg", chunk: 5 }],
] as const)("the snapshot %j is refused", async (body) => {
  await open();
  hosted.post({ code: 70017, body });
  await settled();
  expect(hosted.takeCalls()).toEqual([["callJSResult_snapshot", { code: 500, msg: "抓拍数据无效" }]]);
  expect(phone.files.size).toBe(0);
});

test("an album that refuses the picture tells its reason", async () => {
  await open();
  // The same refusal is told in two ways: the snapshot's answer carries the album's own reason,
  // while saving a file by its url ends in a toast.
  vi.spyOn(current.pictures, "saveToAlbum").mockRejectedValue({ errMsg: "no space" });
  hosted.post({ code: 70017, body: { fileName: "a.jpg", chunk: "AAAA" } });
  hosted.post({ code: 70002, body: { url: "_doc/a.jpg" } });
  await settled();
  expect(hosted.takeCalls()).toEqual([["callJSResult_snapshot", { code: 500, msg: "no space" }]]);
  expect(phone.toasts.at(-1)).toBe(t("host.saveFailed"));
});

test("of two downloads only the later one reports to the application", async () => {
  const reports: ((report: { code: number; msg: string; progress: string }) => void)[] = [];
  // Keeps the report functions instead of downloading, so that the test decides which download
  // speaks when. The first one's "100" comes after the second has begun and is dropped; only the
  // "3" of the second gets through.
  current.zanthe.dowloadNetWorkFile = (_, report) => void reports.push(report);
  await open();
  for (const url of ["a", "b"]) hosted.post({ code: 70010, body: { url } });
  for (const [index, progress] of ["100", "3"].entries()) reports[index]?.({ code: 200, msg: "", progress });
  expect(hosted.takeCalls()).toEqual([["callJSResult_networkDownload", 200, "", "3"]]);
});

test("leaving stops all live channels at once, and an open intercom", async () => {
  await open();
  hosted.post({ code: 70009, body: { arr: '[{"channel":1},{"channel":3}]' } });
  hosted.post(
    { code: 70015, body: { pushUrl: "p", playUrl: "q", channel: 2 } },
    { code: 70005, body: { type: "horizon" } },
  );
  phone.zanthe.emit("openIntercom", undefined);
  expect(hosted.takeCalls()).toEqual([["callJSResult_intercom", {}]]);
  // These requests never end. That both channels are found below, without an await since the
  // unload, shows that they go out side by side: one after the other, channel 3 would never be
  // closed.
  vi.mocked(closeVideoStream).mockImplementation(() => new Promise(() => {}));

  phone.page.unload?.();
  expect(vi.mocked(closeVideoStream).mock.calls).toMatchObject([
    [{ deviceId: "70001", channelArray: [1] }],
    [{ deviceId: "70001", channelArray: [3] }],
  ]);
  expect(phone.zanthe.callsOf("closeIntercom")).toEqual([{ ch: 2 }]);
  expect(phone.orientation).toBe("portrait-primary");
  await settled();
  // Calls are stopped on channels 1 and 3 too, where only the live picture was open, and then on
  // 2, which had the intercom.
  expect(vi.mocked(stopVoip).mock.calls).toEqual([1, 3, 2].map((channel) => [{ deviceId: "70001", channel }]));
});

const OPEN = { code: 70009, body: { arr: '[{"channel":1}]' } };
const CALL = { code: 70015, body: { pushUrl: "p", playUrl: "q", channel: 1 } };
const HANG_UP = { code: 70016, body: { channel: 1 } };
// `errors` are the codes of the first answers; after them each request succeeds. `sent` counts the
// requests to each of the two services: 999 and 996 fail twice and the third gets through, so 3.
test.each([
  { stop: "that the network has lost is sent until it arrives", errors: [999, 996], sent: 3 },
  { stop: "that the platform answers with an error page isn't repeated", errors: [998], sent: 1 },
  { stop: "that a server before the platform answers is repeated", errors: [998], status: 502, sent: 2 },
  {
    stop: "in an expired session follows in the next one",
    errors: [1008],
    // With a new session expected, the repetition has to wait until endWait() is called further
    // down.
    meanwhile: () => user().expectSession(),
    sent: 2,
  },
  {
    stop: "in a session that was renewed before its answer came is repeated",
    errors: [1008],
    meanwhile: () => user().ADD_LOGIN_INFO("u", { sessionId: "next" }),
    sent: 2,
  },
  { stop: "never leaves again for another user", errors: [999], meanwhile: () => user().SET_ACCOUNT(null), sent: 1 },
  { stop: "doesn't end what is open again", errors: [999], meanwhile: () => hosted.post(OPEN, CALL), sent: 1 },
])("the stop of a live picture or a call $stop", async ({ errors, status = 500, meanwhile = () => {}, sent }) => {
  const stops = [vi.mocked(closeVideoStream), vi.mocked(stopVoip)];
  for (const stop of stops) {
    stop.mockReset().mockResolvedValue({});
    for (const errCode of errors) {
      // The answer takes 100 ms, so that `meanwhile` runs while the first stop is still on its
      // way. The HTTP status travels in requestCmdId: 998 is repeated with 502, but not with the
      // 500 used by default.
      stop.mockImplementationOnce(
        () => new Promise((resolve) => setTimeout(resolve, 100, { errCode, requestCmdId: status })),
      );
    }
  }
  user().account = { userInfo: { username: "u", password: "p" }, serve: { ip: "a", port: "1" } };
  await open();
  // The page has hung up, but its own stop was lost.
  hosted.post(OPEN, CALL, HANG_UP);
  phone.page.unload?.();
  await settled();
  meanwhile();
  await settled(500);
  user().endWait();
  await settled(20_000);
  expect(stops.map((stop) => stop.mock.calls.length)).toEqual([sent, sent]);
  // However often the platform has to be told, the phone's own intercom is closed once.
  expect(phone.zanthe.callsOf("closeIntercom")).toHaveLength(1);
});

test("a stop that may have overtaken the request for the picture follows it", async () => {
  const stop = vi.mocked(closeVideoStream).mockReset().mockResolvedValue({});
  // Says that the request for the picture is still on its way when the page is left. The platform
  // might handle it after the stop and open the channel again, hence a second stop.
  vi.spyOn(current.network, "requestsTo").mockResolvedValueOnce(true);
  await open();
  hosted.post(OPEN);
  phone.page.unload?.();
  await settled(20_000);
  expect(stop).toHaveBeenCalledTimes(2);
});

test.each([
  { what: "ends once the platform has answered", ended: [1, 3] },
  { what: "goes on where the next page has opened it again", next: CALL, ended: [3] },
])("a call that was still asked for when its page was left $what", async ({ next, ended }) => {
  const stop = vi.mocked(stopVoip).mockReset().mockResolvedValue({});
  let answer = (_: boolean) => {};
  const answered = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  // Holds the question about StartVoip open until the test calls answer(true); other services
  // count as having nothing on the way. Until then no call may be stopped, even after 3 s.
  vi.spyOn(current.network, "requestsTo").mockImplementation(async (service) => service === "StartVoip" && answered);
  await open();
  hosted.post({ code: 70009, body: { arr: '[{"channel":1},{"channel":3}]' } });
  phone.page.unload?.();
  await settled(3000);
  expect(stop).not.toHaveBeenCalled();
  answer(true);
  // The next page opens the call on channel 1 before its stop has left, so that channel drops out
  // and only 3 is stopped.
  if (next) hosted.post(next);
  vi.mocked(current.network.requestsTo).mockResolvedValue(false);
  await settled(5000);
  expect(stop.mock.calls.map(([{ channel }]) => channel)).toEqual(ended);
});

test("the phone's position and its way back need a body", async () => {
  await open();
  phone.location = { latitude: 1, longitude: 2 };
  // The two messages without a body are passed over: no step back, and one position for three
  // messages.
  hosted.post({ code: 70013 }, { code: 70012 }, { code: 70012, body: {} });
  await settled();
  expect(phone.moves).toEqual([]);
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult_getLocation", '{"cmdText":{"code":200,"latitude":1,"longitude":2}}'],
  ]);
  vi.spyOn(current.device, "getLocation").mockRejectedValue({ errMsg: "timeout" });
  hosted.post({ code: 70012, body: {} }, { code: 70013, body: {} });
  await settled();
  // The phone's "timeout" comes out as code 201 with a text for the user, inside the same cmdText
  // that a position would fill.
  expect(JSON.parse(String(hosted.takeCalls()[0]?.[1]))).toEqual({
    cmdText: { code: 201, errMsg: "获取位置超时，请检查网络" },
  });
  expect(phone.moves).toEqual(["navigateBack 1"]);
});
