// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { nextTick } from "vue";
import { hosted } from "../../../test/fakeFrame.ts";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { hexFrame } from "../../../test/hexFrame.ts";
import { mounted } from "../../../test/mounted.ts";
import { phone as current } from "../../phone/phone.ts";
import { packFrames } from "../../protocol/recorder/frame.ts";
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import { LOST } from "../../protocol/recorder/ledger.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { getPrintLogSize } from "../storage/printLog.ts";
import { loadTexts, t } from "../texts.ts";
import ToolHost from "./ToolHost.vue";

// Replaces the frame before ToolHost.vue is imported, since Vitest lifts the call to the top.
// Through `hosted` a test reads the tool's address in `src`, posts as the tool and takes the calls
// made to it.
vi.mock("../../phone/browser/WebFrame.vue", () => import("../../../test/fakeFrame.ts"));

let phone: ReturnType<typeof useFakePhone>;
let tcp: ReturnType<typeof useTcpStore>;
let app: ReturnType<typeof mounted>;

beforeEach(async () => {
  vi.useFakeTimers();
  phone = useFakePhone();
  // The phone's address is answered at once by default. Tests that need a slow answer delete this
  // entry and emit getAddress themselves.
  phone.zanthe.answers.getAddress = { address: "192.168.161.4" };
  await loadTexts("en");
  setActivePinia(createPinia());
  tcp = useTcpStore();
  tcp.TCP_SOCkET(tcp.bridge);
});

/**
 * What stands before the first @ becomes the hash in the tool's address, here CarInfo.
 */
const CAR_INFO = "CarInfo@$BUS@0@2@carinfo@8@treeDemo_29#icon_home_4";

/** Opens the page as a menu entry does, and gives what it shows before the tool. */
async function open(path = CAR_INFO) {
  app = mounted(ToolHost);
  const before = app.root.textContent;
  phone.page.load?.({ path });
  await nextTick();
  return before;
}

const sent = () => phone.zanthe.callsOf("clientSend");
const video = (eventId: number, data: object = {}) => hosted.post({ code: 10004, send: { eventId, data } });
const operations = () => phone.zanthe.calls.map(({ name }) => name);
/**
 * With status true the recording is downloaded; tests that play it spread this object and set
 * status to false.
 */
const download = { logicalChannel: 2, startTime: "26-01-08-07-00-00", endTime: "26-01-08-07-30-00", status: true };

test.each([
  ["a vehicle that was just chosen", 3, () => setCarAndFuncInfo({ deviceId: "70001", deviceState: 1 })],
  ["a recorder that was just linked", 1, () => tcp.startSession()],
])("the tool waits for the functions of %s, at most ten seconds", async (_, appType, begin) => {
  useAppStore().SET_APP_TYPE(appType);
  begin();
  // `hosted` is shared by all pages of these tests, so an address left by an earlier one is wiped
  // before the wait is checked.
  hosted.src = "";
  await open();
  await vi.advanceTimersByTimeAsync(3000);
  expect(hosted.src).toBe("");
  tcp.setSupportFunc("$SUPPORTFUNCTION,36;");
  tcp.setFuncListMsg("$SYSTEMINFO,1;");
  await vi.advanceTimersByTimeAsync(1);
  expect(hosted.src).toContain(",36&");

  // The second round gets no functions at all. After 10,000 ms the tool opens all the same, with a
  // toast; as it is the only toast, the first round gave none. The prefix "Other" tells the two
  // addresses apart.
  tcp.CLEAR_FUNCTION_LIST();
  begin();
  hosted.src = "";
  phone.page.load?.({ path: `Other${CAR_INFO}` });
  await vi.advanceTimersByTimeAsync(10_000);
  expect([hosted.src, phone.toasts]).toEqual([expect.stringContaining("Other"), [t("ops.deviceFuncFail")]]);
});

test("commands go to the recorder, and each answer comes back as it is", async () => {
  await open();
  hosted.post({ code: 10001, send: "$BUS" }, { code: 10002, send: "$BUS,1" }, { code: 10002, send: "$BUS,2" });
  hosted.post({ code: 10003, send: "$SNAPSHOT,0,5" });
  expect(sent()).toEqual([
    { code: 36612, text: "$BUS" },
    { code: 33536, text: "$BUS,1" },
    { code: 33536, text: "$BUS,2" },
    { code: 36614, text: "$SNAPSHOT,0,5" },
  ]);
  hosted.takeCalls();
  // Quotes, backslashes, line breaks and a closing script tag would each break a text that is
  // pasted into a script, so the answer has to arrive unchanged with all of them.
  const hard = `$BUS,"a",'b',\\c\\,\r\nd</script>;`;
  // Two equal answers in one delivery are two calls, not a duplicate. The results are for the two
  // settings sent above: 0 is Success, 1 is Fail.
  tcp.takeData(hexFrame(0x0f04, hard) + hexFrame(0x0f04, hard) + hexFrame(0x0300, [0]) + hexFrame(0x0300, [1]));
  // The last byte isn't part of the picture: ff d8 becomes "/9g=" in base64, and the 3 is handed
  // over on its own as text.
  tcp.takeData(hexFrame(0x0f06, [0xff, 0xd8, 3]));
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult", hard],
    ["callJSResult", hard],
    ["callJSResult_Status", "Success"],
    ["callJSResult_Status", "Fail"],
    ["callJSResult_IMG", 200, "data:image/jpg;base64,/9g=", "3"],
  ]);
  app.unmount();
  tcp.takeData(hexFrame(0x0f04, "$BUS;"));
  expect(hosted.calls).toEqual([]);
});

test("what a page that was left still awaited never reaches the next one", async () => {
  await open();
  for (const send of ["$SIMPLIFYAICTRLPARAMGET,0", "$BUS"]) hosted.post({ code: 10001, send });
  hosted.post({ code: 10002, send: "$BUS,1" });
  // This answers the $BUS query, so the first page leaves just one query and one setting open.
  tcp.takeData(hexFrame(0x0f04, "$BUS,1;"));
  app.unmount();
  await open();
  hosted.post({ code: 10001, send: "$SIMPLIFYAICTRLPARAMGET,1" }, { code: 10002, send: "$BUS,2" });
  hosted.takeCalls();
  // The answer ending in 0 belongs to the query of the page that was left and is dropped.
  // "$BUS,1;" passes although this page never asked for it, because no left query waits for it any
  // more.
  for (const text of ["$SIMPLIFYAICTRLPARAMGET,0;", "$BUS,1;", "$SIMPLIFYAICTRLPARAMGET,1;"])
    tcp.takeData(hexFrame(0x0f04, text));
  // Results carry no name, so they are matched by order: the first pays off the setting of the old
  // page and is swallowed, and the second, a Fail, is for "$BUS,2".
  tcp.takeData(hexFrame(0x0300, [0]) + hexFrame(0x0300, [1]));
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult", "$BUS,1;"],
    ["callJSResult", "$SIMPLIFYAICTRLPARAMGET,1;"],
    ["callJSResult_Status", "Fail"],
  ]);
});

test("nobody knows what became of settings whose link is lost, and the next result is for others; the new link is asked again", async () => {
  await open();
  hosted.post({ code: 10002, send: "$BUS,1" });
  hosted.takeCalls();
  // The application was shown again, and its connection lives.
  tcp.takeLinkEvent({ code: 0, isKept: true });
  await nextTick();
  expect(hosted.takeCalls()).toEqual([]);
  // The loss settles the open setting at once, marked LOST because its fate is unknown. It also
  // has to leave the queue: otherwise the Success that comes over the new link would be taken for
  // the old setting, and "$BUS,2" would wait on.
  tcp.takeLinkEvent({ code: 600 });
  expect(hosted.takeCalls()).toEqual([["callJSResult_Status", "Fail", LOST]]);
  tcp.takeLinkEvent({ code: 0 });
  expect(hosted.takeCalls()).toEqual([["askAgain"]]);
  hosted.post({ code: 10002, send: "$BUS,2" });
  tcp.takeData(hexFrame(0x0300, [0]));
  expect(hosted.takeCalls()).toEqual([["callJSResult_Status", "Success"]]);
});

test("a recording list comes once, from a LAN test server too", async () => {
  await open();
  // This frame and the event 204 after it make one call between them. The list of the test server
  // comes as JSON text and is passed on as text, unparsed.
  tcp.takeData(hexFrame(0x1205, [0, 0, 0, 0, 0, 0]));
  tcp.takeLinkEvent({ code: 204, data: [] });
  tcp.takeData({ code: "1205", data: '{"data":[{"streamType":1}]}' });
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult_VideoList", 200, []],
    ["callJSResult_VideoList", 200, '[{"streamType":1}]'],
  ]);
});

test("a search for recordings is made again on each new link until its list is there, for 15 s, and never on the same one", async () => {
  await open();
  // Gives the number of searches sent so far, after a new link or, with isKept, after the same one
  // has been confirmed.
  const link = (isKept = false) => {
    if (!isKept) tcp.takeLinkEvent({ code: 600 });
    tcp.takeLinkEvent({ code: 0, isKept });
    return sent().filter((command) => (command as { code: number }).code === 37381).length;
  };
  // So long a list takes several frames, which makes the first alone an unfinished answer: the
  // next link must search again. Only the whole list ends the repetition, and the count stays at
  // 3.
  const list = packFrames(0x1205, new Uint8Array(100_000)).map(bytesToHex);
  video(1, download);
  expect([link(true), link()]).toEqual([1, 2]);
  tcp.takeData(list[0] as string);
  expect(link()).toBe(3);
  tcp.takeData(list.join(""));
  expect(link()).toBe(3);

  // This is the fourth search, and the link at 14,999 ms makes the fifth. One millisecond later a
  // new link brings none: the 15 s run from the search itself and don't start afresh with its
  // repetition.
  video(1, download);
  vi.advanceTimersByTime(14_999);
  expect(link()).toBe(5);
  vi.advanceTimersByTime(1);
  expect(link()).toBe(5);
});

test("a setting that the recorder would store in question marks is refused", async () => {
  await open();
  // The Thai text is refused as a whole: nothing is sent, and Fail comes at once. The other one
  // passes, even with the replacement character that it already contains.
  hosted.post({ code: 10002, send: "$CARINFO,ทะเบียน" }, { code: 10002, send: "$CARINFO,京A·Ё\ufffd" });
  expect(sent()).toEqual([{ code: 33536, text: "$CARINFO,京A·Ё\ufffd" }]);
  expect(hosted.takeCalls()).toContainEqual(["callJSResult_Status", "Fail"]);
});

test("without a link a setting fails at once", async () => {
  await open();
  const results = (link?: number) => {
    if (link !== undefined) tcp.takeLinkEvent({ code: link });
    // Takes away the Fail that a lost link gives to the setting of the previous round, so that
    // only the new setting's own result is counted.
    hosted.takeCalls();
    hosted.post({ code: 10002, send: "$BUS,1" });
    return hosted.takeCalls().filter(([name]) => name === "callJSResult_Status");
  };
  const failure = [["callJSResult_Status", "Fail"]];
  // Before any link event, and after code 0, the setting is sent and waits, hence the empty lists.
  // After 600 and 601 it fails without waiting for a recorder.
  expect([results(), results(600), results(0), results(601)]).toEqual([[], failure, [], failure]);
});

test("a video event may come as its JSON text", async () => {
  await open();
  hosted.post({ code: 10004, send: JSON.stringify({ eventId: 1, data: { logicalChannel: 2 } }) });
  expect(sent()).toEqual([{ code: 37381, text: { logicalChannel: 2 } }]);
});

test("a message that nobody can handle changes nothing", async () => {
  await open();
  hosted.post({ code: 12345 }, { code: 10007, send: { eventId: 1, data: {} } }, { code: 10001, send: "$BUS" });
  hosted.postTogether();
  // Of the two messages posted together only the first is carried out. The unknown code and the
  // empty post leave no more than a line in the log, and the queries after them still work.
  hosted.postTogether({ code: 10001, send: "$DIAL" }, { code: 10001, send: "$WIFILIST" });
  expect(sent().map((command) => (command as { text: string }).text)).toEqual(["$BUS", "$DIAL"]);
  expect(getPrintLogSize().join()).toContain("没有找到需要执行的函数");
  hosted.post({ code: 10000 });
  expect(phone.moves).toEqual(["navigateBack 1"]);
});

test("live view opens a server a channel and passes its packets on", async () => {
  await open("newWifiRealPlay@remote");
  // Each channel has its own port, 7000 plus its number: 7001 and 7003. The channel may come as
  // text and goes on as a number, and streamType is passed only where it was given.
  video(2, { playArr: [{ ch: 1 }, { ch: "3", streamType: 1 }] });
  expect(phone.zanthe.callsOf("serverCreate")).toEqual([
    { ip: "192.168.161.4", port: 7001, channel: 1 },
    { ip: "192.168.161.4", port: 7003, channel: 3, streamType: 1 },
  ]);
  hosted.takeCalls();
  // The second packet has no dataType, which the tool gets as -1; the answer with code 500 isn't
  // passed on.
  phone.zanthe.emit("serverCreate", { code: 200, msg: "0001", streamType: 98, dataType: 0, cameAt: 5 });
  phone.zanthe.emit("serverCreate", { code: 200, msg: "02", streamType: 99, cameAt: 6 });
  phone.zanthe.emit("serverCreate", { code: 500, msg: "" });
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult_realVideoStream_3", 200, "0001", 98, 3, 0, 5],
    ["callJSResult_realVideoStream_3", 200, "02", 99, 3, -1, 6],
  ]);

  // Behind a new link they may be another vehicle's.
  tcp.known.meet("A");
  // While the recorder is in doubt a packet is held back, hence the 0 before each meeting. If the
  // same recorder A turns up, the packet is delivered; if it is B, the packet is thrown away.
  const told = ["A", "B"].map((serial) => {
    tcp.known.doubt();
    phone.zanthe.emit("serverCreate", { code: 200, msg: "03" });
    const before = hosted.takeCalls().length;
    tcp.known.meet(serial);
    return [before, hosted.takeCalls().length];
  });
  expect(told).toEqual([
    [0, 1],
    [0, 0],
  ]);
});

test("behind a new link the sound waits for the recorder that it was switched on for", async () => {
  await open("newWifiRealPlay@remote");
  tcp.known.meet("A");
  // Gives the latest sound command after an event. The tick in between is needed, as the page
  // reacts to changes of the link only then.
  const heard = async (event: () => void) => {
    event();
    await nextTick();
    return phone.zanthe.callsOf("toggleAudioService").at(-1);
  };
  const [on, off] = [{ ch: 2, isOpenListen: true }, { isOpenListen: false }];
  expect(await heard(() => video(8, on))).toEqual(on);
  expect(await heard(() => tcp.takeLinkEvent({ code: 0 }))).toEqual(off);
  expect(await heard(() => tcp.known.meet("A"))).toEqual(on);
  expect(await heard(() => tcp.takeLinkEvent({ code: 0 }))).toEqual(off);
  // The sound was switched on for A. B must not inherit it, so the last command is still the one
  // that switched it off.
  expect(await heard(() => tcp.known.meet("B"))).toEqual(off);
});

test("video that another window has is told once for all cameras", async () => {
  await open("newWifiRealPlay@remote");
  video(2, { playArr: [{ ch: 1 }, { ch: 2 }] });
  // Runs twice, once for each camera. Both are refused with 409, yet one dialogue is enough.
  for (const _ of "12") phone.zanthe.emit("serverCreate", { code: 409, msg: "" });
  await nextTick();
  expect(phone.modals).toMatchObject([{ content: t("host.videoInUse"), showCancel: false }]);
  video(4, { ...download, status: false });
  hosted.takeCalls();
  phone.zanthe.emit("dowloadVideoFile", { code: 409, msg: "" });
  expect(hosted.takeCalls()).toEqual([["clearPageLoading"]]);
});

test("streams that were closed before they could open stay closed", async () => {
  // Without the phone's address nothing can be opened yet, which gives the close, 3 for live view
  // and 7 for a recording, time to overtake the opening. A stream opened by the late address would
  // have nobody left to close it.
  delete phone.zanthe.answers.getAddress;
  await open();
  video(2, { playArr: [{ ch: 1 }] });
  video(3);
  phone.zanthe.emit("getAddress", { address: "192.168.161.4" });
  video(4, download);
  video(7);
  phone.zanthe.emit("getAddress", { address: "192.168.161.4" });
  expect(operations()).not.toContain("serverCreate");
  expect(operations()).not.toContain("dowloadVideoFile");
});

test("a recording's sound is asked for within the tap, however long the recorder takes", async () => {
  delete phone.zanthe.answers.getAddress;
  await open("wifiVideoPlay@remote");
  // Only the call with sound switches it on, and before the address is known. Browsers let sound
  // begin only in answer to a user's gesture, and by the time the recorder replies that moment may
  // have passed.
  for (const audioEnabled of [false, true]) video(4, { ...download, status: false, audioEnabled });
  expect(phone.zanthe.callsOf("togglePlaybackAudio")).toEqual([{ isOpenListen: true }]);
  expect(operations()).not.toContain("dowloadVideoFile");
});

test("the second recording waits until the recorder has ended the first", async () => {
  await open("wifiVideoPlay@remote");
  video(4, { ...download, status: false, audioEnabled: true, resourceType: 0, streamType: 1, storageType: 0 });
  expect(phone.zanthe.callsOf("dowloadVideoFile")).toEqual([
    {
      ...{ tcpPort: 9001, udpPort: 9001, logicalChannel: 2, avType: 0, streamType: 1, storageType: 0 },
      ...{ startTime: download.startTime, endTime: download.endTime, status: false, audioEnabled: true },
      ...{ playbackMode: 0, playbackSpeed: 1, serverIP: "192.168.161.4" },
    },
  ]);
  hosted.takeCalls();
  phone.zanthe.emit("dowloadVideoFile", { code: 200, msg: "0001", streamType: 98, cameAt: 7, audioFormat: "G711A" });
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult_historyVideoStream", 200, "0001", 98, 7],
    ["callJSResult_audioFormat", 200, "G711A", 0],
  ]);

  // The first recording is closed at once, but the next starts only after 4000 ms, under a loading
  // mask: at 3999 there is still one. It moves to port 9002, and as a download it runs at speed
  // 255 instead of 1.
  video(4, { ...download, fileSize: 7 });
  expect([phone.zanthe.callsOf("dowloadVideoClose").length, phone.loading]).toEqual([1, true]);
  vi.advanceTimersByTime(3999);
  expect(phone.zanthe.callsOf("dowloadVideoFile")).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(phone.loading).toBe(false);
  expect(phone.zanthe.callsOf("dowloadVideoFile")[1]).toMatchObject({ tcpPort: 9002, playbackSpeed: 255, fileSize: 7 });

  // A third one is still waiting when the page is left. Its start has to be cancelled together
  // with the mask, so the count stays at 2.
  video(4, download);
  phone.page.unload?.();
  expect(phone.loading).toBe(false);
  vi.advanceTimersByTime(10_000);
  expect(phone.zanthe.callsOf("dowloadVideoFile")).toHaveLength(2);
});

test("a download tells its progress and how it ended", async () => {
  await open("wifiVideoPlay@remote");
  video(9, { downloading: true });
  video(4, download);
  // Drops what came before, sends one message of the download and gives the arguments that reach
  // the tool, without the function's name.
  const reportOf = (msg: string, code = 200) => {
    hosted.takeCalls();
    phone.zanthe.emit("dowloadVideoFile", { code, msg });
    return hosted.takeCalls().map(([, ...report]) => report);
  };
  const silence = () => {
    vi.advanceTimersByTime(30_000);
    return hosted.takeCalls().map(([, ...report]) => report);
  };
  expect(reportOf("57")).toEqual([[200, "57"]]);
  vi.advanceTimersByTime(29_999);
  expect(reportOf("abc")).toEqual([]);
  // After 30 s without news the tool is told 403, once. Later messages are still passed on, so the
  // download isn't given up for good.
  expect(silence()).toEqual([[403, "失败"]]);
  expect(reportOf("101")).toEqual([[404, "不完整"]]);
  expect(reportOf("102")).toEqual([[405, "处理中"]]);
  expect(reportOf("100")).toEqual([[402, "已完成"]]);
  expect(reportOf("58")).toEqual([[200, "58"]]);
  // An error gives two reports, 403 and then 404, and the only toast of this test. It also ends
  // the watch for silence, so the next 30 s bring nothing.
  expect(reportOf("", 500).map(([state]) => state)).toEqual([403, 404]);
  expect(phone.toasts).toEqual([t("host.saveFailed")]);
  expect(silence()).toEqual([]);

  // Once the download is closed and no longer announced, progress is still told, but silence
  // doesn't count as a failure any more.
  video(7);
  video(9, {});
  expect(reportOf("59")).toEqual([[200, "59"]]);
  expect(silence()).toEqual([]);
  expect(reportOf("103")).toEqual([[406, "已取消"]]);
});

test("the back key asks before it ends a download", async () => {
  await open("wifiVideoPlay@remote");
  // False leaves the key to the phone. With a download running the page answers true, which keeps
  // it open until the user has replied to the dialogue.
  expect(phone.page.backPress?.()).toBe(false);
  video(9, { downloading: true });
  phone.modalAnswer = false;
  hosted.takeCalls();
  expect(phone.page.backPress?.()).toBe(true);
  expect(hosted.takeCalls()).toEqual([["clearPageLoading"]]);
  await vi.runAllTimersAsync();
  expect(phone.moves).toEqual([]);
  phone.modalAnswer = true;
  phone.page.backPress?.();
  await vi.runAllTimersAsync();
  expect(phone.moves).toEqual(["navigateBack 1"]);
  expect(phone.modals).toMatchObject([{ content: t("host.downloading") }, {}]);
});

test("the parameter file is exported piece by piece, then shared, and imported", async () => {
  await open("wifiInAndOut");
  const file = (eventId: number) => hosted.post({ code: 10005, send: { eventId, data: {} } });
  // There is nothing to share before an export, so this ends in a toast.
  file(2);
  expect(phone.toasts).toEqual([t("errMsg.err6")]);
  file(1);
  hosted.takeCalls();
  // The tool gets the text gathered so far, not the bare piece: first "[User", then
  // "[UserConfig]". The file shared after 201 is built from the same text.
  for (const data of ["[User", "Config]"]) tcp.takeLinkEvent({ code: 203, data });
  tcp.takeLinkEvent({ code: 201 });
  file(2);
  file(0);
  tcp.takeLinkEvent({ code: 205, data: "成功" });
  tcp.takeLinkEvent({ code: 401 });
  expect(hosted.takeCalls().filter(([name]) => name === "callJSResult_importAndExport")).toEqual([
    ["callJSResult_importAndExport", 200, "[User"],
    ["callJSResult_importAndExport", 200, "[UserConfig]"],
    ["callJSResult_importAndExport", 201],
    ["callJSResult_importAndExport", 205, "成功"],
    ["callJSResult_importAndExport", 401],
  ]);
  expect(phone.saved).toEqual(["_doc/MDVR/file/UserCfg.ini"]);
  expect(sent()).toEqual([
    { code: 36616, text: "" },
    { code: 36615, text: "UserConfg.ini" },
  ]);
});

test("the shell does what only the phone can", async () => {
  await open("bleSettings@$BLUETOOTHINFO");
  const other = (eventId: number, data: object = {}) => hosted.post({ code: 10006, send: { eventId, data } });
  const car = useCarStore();
  car.setDeviceData({ deviceId: "1", deviceName: "Truck" });
  // Only the id is given, and the name "Truck" has to survive: the data are merged into the device
  // and don't replace it.
  other(1, { deviceId: "2" });
  other(2, { cmds: "card" });
  expect([car.deviceData, car.icInfo]).toEqual([{ deviceId: "2", deviceName: "Truck" }, "card"]);

  hosted.takeCalls();
  other(4, { type: 1 });
  // The body is split at its commas and sent as JSON text, so the quotes come out escaped. An
  // empty body must give an empty list, not a list with one empty text.
  phone.zanthe.emit("startBluetooth", { body: 'a "1",b' });
  phone.zanthe.emit("startBluetooth", { body: "" });
  expect(hosted.takeCalls()).toEqual([
    ["callJSResult_getBlueTooth", 200, '["a \\"1\\"","b"]'],
    ["callJSResult_getBlueTooth", 200, "[]"],
  ]);
  other(4, { type: 0 });
  expect(phone.zanthe.callsOf("endBluetooth")).toHaveLength(1);

  phone.location = { latitude: 34.7, longitude: 109.9 };
  other(5);
  await vi.advanceTimersByTimeAsync(0);
  expect(hosted.takeCalls()).toEqual([["callJSResult_getLocation", 34.7, 109.9]]);
  vi.spyOn(current.device, "getLocation").mockRejectedValue({ errMsg: "getLocation:fail auth deny" });
  other(5);
  await vi.advanceTimersByTimeAsync(0);
  expect(hosted.takeCalls()).toEqual([]);
  expect(phone.toasts.at(-1)).toBe(t("host.positionRefused"));

  // Nothing is stored yet, so this one doesn't vibrate; only the second does, for 20 ms.
  hosted.post({ code: 70018 });
  phone.stored.set("hapticEnabled", "true");
  hosted.post({ code: 70018 });
  expect(phone.vibrations).toEqual([20]);
});

test("the switch for vibrations is pushed when it changes, else once a second", async () => {
  await open();
  const pushed = () => hosted.takeCalls().map(([, enabled]) => enabled);
  // The first question is answered with false, and its repetition in the same second is dropped.
  // The change to "1" is pushed without waiting; after that the unchanged value comes again only
  // when 1000 ms have passed.
  hosted.post({ code: 10007 }, { code: 10007 });
  phone.stored.set("hapticEnabled", "1");
  hosted.post({ code: 10007 }, { code: 10007 });
  expect(pushed()).toEqual([false, true]);
  vi.advanceTimersByTime(1000);
  hosted.post({ code: 10007 });
  expect(pushed()).toEqual([true]);
});

test.each([
  [CAR_INFO, ["serverClose"], ["$IOSTATE,0"]],
  ["wifiVideoPlay@remote", ["dowloadVideoClose"], ["$IOSTATE,0"]],
  ["bleSettings@$BLUETOOTHINFO", ["serverClose", "endBluetooth"], ["$IOSTATE,0"]],
])("leaving %s ends what the page has begun", async (path, ends, commands) => {
  await open(path);
  phone.page.unload?.();
  // The streams and Bluetooth are ended first, the reports last.
  expect(operations()).toEqual([...ends, ...commands.map(() => "clientSend")]);
  expect(sent()).toEqual(commands.map((text) => ({ code: 36612, text })));
});

test("reports that the tool has switched on go on when a lost link is back, and end with the tool", async () => {
  await open("MX740Alarm@$MX740IOINFO");
  // $IOSTATE is switched on and off again, so $MX740IOSTATE alone is still on when the link
  // returns. It is repeated after the session's own three commands; $IOSTATE,1 isn't.
  for (const send of ["$IOSTATE,1", "$IOSTATE,0", "$MX740IOSTATE,1"]) hosted.post({ code: 10001, send });
  const before = sent().length;
  tcp.startSession();
  await nextTick();
  phone.page.unload?.();
  const texts = sent().slice(before) as { text: string }[];
  expect(texts.map(({ text }) => text)).toEqual([
    ...["$IOSTATE,0", "$WEB3VERSION", "$SYSTEMINFO", "$MX740IOSTATE,1"],
    ...["$MX740IOSTATE,0", "$IOSTATE,0"],
  ]);
});

test("a camera that the tool has left in blind-spot calibration is taken out of it", async () => {
  await open();
  // The second number tells the cameras apart: 3 is taken out by "0,3", while 4 stays in. Though 4
  // was switched twice, leaving sends one "0,4".
  for (const mode of ["2,3", "2,4", "2,4", "0,3"]) hosted.post({ code: 10002, send: `$BSDCALIBMODE,${mode}` });
  phone.page.unload?.();
  expect(sent().slice(4)).toEqual([
    { code: 33536, text: "$BSDCALIBMODE,0,4" },
    { code: 36612, text: "$IOSTATE,0" },
  ]);
});

test("in Firefox reports and calibration end before the window is left, and reports go on where it stays", async () => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue("Firefox/153.0");
  // The changed user agent would otherwise stay for the tests that follow, and they would run as
  // Firefox too.
  onTestFinished(() => void vi.restoreAllMocks());
  await open();
  const leave = () => dispatchEvent(new Event("beforeunload"));
  // With nothing switched on, an attempt to leave must send nothing, neither now nor 3 s later.
  leave();
  vi.advanceTimersByTime(3000);
  expect(operations()).toEqual([]); // a download or a recording would go on
  hosted.post({ code: 10001, send: "$MX740IOSTATE,1" });
  hosted.post({ code: 10002, send: "$BSDCALIBMODE,2,4" });
  const texts = () => (sent() as { text: string }[]).slice(2).map(({ text }) => text);
  leave();
  expect(texts()).toEqual(["$MX740IOSTATE,0", "$BSDCALIBMODE,0,4"]);
  // The window is still there after 3 s, so the user has stayed. The reports are switched on
  // again, but the calibration isn't resumed.
  vi.advanceTimersByTime(3000);
  expect(texts().slice(2)).toEqual(["$MX740IOSTATE,1"]);
});

test("a test build opens the tool after its delay", async () => {
  // The delay is given in seconds: at 4999 ms the frame has no address yet, at 5000 it has. Until
  // then the page shows the 5 that open() returns.
  useAppStore().setCustomerInfo({ isTest: "1", delayTime: 5 });
  expect(await open()).toContain("5");
  hosted.src = "";
  vi.advanceTimersByTime(4999);
  await nextTick();
  expect(hosted.src).toBe("");
  vi.advanceTimersByTime(1);
  await nextTick();
  expect(hosted.src).toContain("/tool.html?hash=CarInfo&");
});
