/*
 * Runs the link store against a fake phone with fake timers: tests play the plug-in by emitting
 * link events and hex frames, then look at the commands sent, the replies heard and the dialogs
 * and page moves made. A new link goes through a fixed course, from the first questions to the
 * serial number and the list of functions, and the helpers play that course. The tests cover who
 * may receive a command after a change of link, how frames are put together, when the mask and the
 * questions to the user end, and what the Wi-Fi watch does.
 */
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { hexFrame } from "../../../test/hexFrame.ts";
import { packFrames } from "../../protocol/recorder/frame.ts";
import { iconv } from "../../protocol/recorder/gbk.ts";
import { bytesToHex, decimalArrayToBinaryString } from "../../protocol/recorder/hex.ts";
import type { DeviceReply } from "../../protocol/recorder/reply.ts";
import { switchAppType } from "../platform/appType.ts";
import { getPrintLogSize } from "../storage/printLog.ts";
import { onReply, useTcpStore } from "./tcpStore.ts";

let phone: ReturnType<typeof useFakePhone>;
let tcp: ReturnType<typeof useTcpStore>;
let replies: DeviceReply[];
/**
 * Any object will do as the asker of a command: replies name their askers by reference, which is
 * what the tests look for.
 */
const page = {};

beforeEach(() => {
  vi.useFakeTimers();
  phone = useFakePhone();
  setActivePinia(createPinia());
  tcp = useTcpStore();
  replies = [];
  // The observer reads the variable anew for each reply, so a test may assign another array to
  // `replies` and go on listening.
  onReply((reply) => replies.push(reply));
});

const text = (reply: string) => hexFrame(0x0f04, reply);

/**
 * Plays the plug-in: here 0 is an open link, 200 brings data, and 600 and 601 tell that the link
 * is lost.
 */
const event = (code: number, more: object = {}) => phone.zanthe.emit("clientConnect", { code, ...more });
const data = (hex: string) => event(200, { data: hex });
/**
 * Holds everything sent since the test began, so tests note the length first and look at what
 * comes after it.
 */
const sent = () => phone.zanthe.callsOf("clientSend").map((command) => (command as { text: string }).text);

function connect() {
  tcp.init();
  event(0);
}

/** The recorder's answers to the questions of a new link. */
function answerAll(functions = "$SUPPORTFUNCTION,1,2;") {
  // The first second brings the question for $SUPPORTFUNCTION. Its answer starts the other three
  // questions at 0, 500 and 1000 ms, so after the next second they have all been asked and may be
  // answered together.
  vi.advanceTimersByTime(1000);
  data(text(functions));
  vi.advanceTimersByTime(1000);
  data(text("$IOSIGNALTYPEV3,1*23,2*24;") + text("$UARTSET,a~49~,b~50~;") + text("$SYSTEMINFO;"));
}

/** The recorder's answer to the question who it is. */
const who = (serial: string) => text(`$SYSTEMINFO,MODEL*A4,SN*${serial};`);

/** Gives what a new link to this recorder sends besides the shell's questions. */
async function reconnect(serial: string) {
  event(600);
  const before = sent().length;
  event(0);
  // $SYSTEMINFO is asked at once because a serial number is known that must be compared; a first
  // link sends just the two questions before it.
  expect(sent().slice(before)).toEqual(["$IOSTATE,0", "$WEB3VERSION", "$SYSTEMINFO"]);
  data(who(serial));
  // The ends of calibrations come from a promise, so they are sent only after the microtasks have
  // run.
  await vi.advanceTimersByTimeAsync(0);
  return sent().slice(before + 3);
}

test("the end of a calibration is sent on every new link to its recorder until it is answered", async () => {
  const mode = (text: string) => tcp.send({ code: 33536, text: `$BSDCALIBMODE,${text}` });
  const result = () => data(hexFrame(0x0300, [0]));
  const start = async (serial: string) => {
    connect();
    data(who(serial));
    await vi.advanceTimersByTimeAsync(0);
  };
  await start("A");
  // Mode 2 begins a calibration and 0 ends it, each with its camera's number: 3 and 4 are both
  // under way, and just one command has been answered.
  mode("2,3");
  mode("2,4");
  result();
  expect(await reconnect("A")).toEqual([]); // the tool goes on with both
  mode("0,3");
  expect(await reconnect("A")).toEqual(["$BSDCALIBMODE,0,3"]);
  expect(await reconnect("B")).toEqual([]);

  // Another window, at first beside this one.
  for (const open of [true, false]) {
    // While the first window is open, its calibrations are its own affair. Once it has gone nobody
    // else can end them, so the new window sends both ends, even for 4, which was never told to
    // stop.
    phone.windows = open ? ["own"] : [];
    phone.ownWindow = open ? "second" : "third";
    setActivePinia(createPinia());
    tcp = useTcpStore();
    const before = sent().length;
    await start("A");
    // The first two commands are the questions of a first link; this store is new and knows no
    // serial number to compare.
    expect(sent().slice(before + 2)).toEqual(open ? [] : ["$BSDCALIBMODE,0,3", "$BSDCALIBMODE,0,4"]);
  }
  const hears = vi.fn();
  onReply((_, askers) => hears(askers));
  tcp.send({ code: 33536, text: "$BUS,1" }, page);
  for (const _ of [1, 2, 3]) result();
  // Results carry nothing that names their command, so they are matched in the order of sending:
  // the first two belong to the calibration ends, which have no asker, and the third to $BUS.
  expect(hears.mock.calls).toEqual([[[]], [[]], [[page]]]);
  expect(await reconnect("A")).toEqual([]);
});

test("behind a new link what pages send waits until the same recorder has answered, and never reaches another one", async () => {
  const results: unknown[] = [];
  onReply((reply, askers) => askers?.includes(page) && results.push(reply.data));
  const save = (text: string) => tcp.send({ code: 33536, text }, page);
  connect();
  save("$FIRST"); // a login's first recorder is the right one
  expect(sent()).toEqual(["$IOSTATE,0", "$WEB3VERSION", "$FIRST"]);
  answerAll();
  data(hexFrame(0x0300, [0]) + who("A"));
  tcp.SET_SHARE_TEXT("[UserConfig]");

  // Loses the link and opens it again, then checks that a command on the dead link fails with 1
  // while two later ones wait. Gives what is sent once this serial number is told.
  const meet = (serial: string) => {
    event(600);
    save("$DEAD");
    event(0);
    // The application was shown again.
    tcp.init();
    event(0, { isKept: true });
    const before = sent().length;
    tcp.query("$FACTORYRESET,3", page);
    save("$BUS,1");
    expect([sent().length, results.splice(0)]).toEqual([before, [1]]);
    data(who(serial));
    return sent().slice(before);
  };
  // Drops the result of $FIRST, which would otherwise mix with those of the next links.
  results.length = 0;
  // An empty serial number can't prove another recorder, so it passes for the same one. "A" stays
  // remembered, which is why "B" is still found out below.
  for (const serial of ["A", ""]) {
    expect(meet(serial)).toEqual(["$FACTORYRESET,3", "$BUS,1"]);
    data(hexFrame(0x0300, [0]));
    expect(results.splice(0)).toEqual([0]);
  }
  expect([phone.moves, tcp.shareText, tcp.functionList]).toEqual([[], "[UserConfig]", expect.arrayContaining(["1"])]);

  // Nothing is sent to B. $BUS fails with 1, so its page isn't left waiting.
  expect([meet("B"), results]).toEqual([[], [1]]);
  expect([phone.moves, phone.modals]).toMatchObject([["reLaunch /pages/home/index"], [{ showCancel: false }]]);
  expect([tcp.shareText, tcp.functionList]).toEqual(["", []]);
  answerAll();
  expect(tcp.functionList).toContain("211_50");
  tcp.init();
  event(0, { isKept: true });
  save("$NEXT"); // a connection that went on leads to the same recorder
  expect(sent().at(-1)).toBe("$NEXT");
  results.length = 0;
  event(600);
  event(0);
  data(who("C"));
  // Meeting C takes back the notice about B before showing its own, so that just one dialog
  // stands.
  expect(phone.modals.map(({ signal }) => signal?.aborted)).toEqual([true, false]);
});

test("a recorder that leaves out who it is gets asked again, and what waits longer than its page fails", () => {
  connect();
  vi.advanceTimersByTime(16_000);
  expect(sent().slice(2)).toEqual(["$SUPPORTFUNCTION", "$SYSTEMINFO", "$SYSTEMINFO"]);
  data(who("A"));
  // A link may be replaced without word of its loss. "A" is known by now, so this one is in doubt.
  event(0);
  const before = sent().length;
  replies = [];
  tcp.send({ code: 33536, text: "$BUS,1" }, page);
  // A command is held for 0.9 of PATIENCE, which ends after 9000 ms here: one millisecond earlier
  // nothing is heard, then it fails with 1.
  vi.advanceTimersByTime(8999);
  expect(replies).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(replies).toEqual([{ code: "0300", data: 1 }]);
  data(who("A"));
  vi.advanceTimersByTime(20_000);
  // The serial number is asked again after 4000 and 8000 ms, and no more once it has come at 9000.
  // $BUS is missing although A has answered: what has failed must not be carried out later.
  expect(sent().slice(before)).toEqual(["$SUPPORTFUNCTION", "$SYSTEMINFO", "$SYSTEMINFO"]);
});

test("a recorder that never tells who it is, where the last one did, is another one", () => {
  connect();
  data(who("A"));
  event(0);
  vi.advanceTimersByTime(60_000); // a silent one may be the same
  // Any answer shows that the recorder is there; the time it has to tell its serial number runs
  // from here and not from the opening of the link.
  data(text("$WEB3VERSION,1;"));
  vi.advanceTimersByTime(60_000);
  expect(phone.moves).toEqual([]);
  vi.advanceTimersByTime(4000);
  // The number is given up as undefined, not as empty: "A" is then compared with undefined, which
  // differs, so this counts as another recorder.
  expect([phone.moves, phone.modals]).toMatchObject([["reLaunch /pages/home/index"], [{ showCancel: false }]]);
  tcp.query("$BUS");
  expect(sent().at(-1)).toBe("$BUS");
  const before = sent().length;
  vi.advanceTimersByTime(60_000);
  // Once given up, the serial number isn't asked for any more, and commands no longer wait.
  expect(sent().slice(before)).toEqual(["$SUPPORTFUNCTION"]);
});

test("A new link is asked for its functions under a mask that ends with the last answer", () => {
  tcp.init();
  expect(phone.zanthe.callsOf("clientConnect")).toEqual([{ ip: "192.168.161.1", port: 8640 }]);
  expect(tcp.loginRom).toBe(0);

  event(0);
  expect([tcp.status, tcp.loginRom > 0, phone.loading]).toEqual([0, true, true]);
  expect(sent()).toEqual(["$IOSTATE,0", "$WEB3VERSION"]);
  vi.advanceTimersByTime(1000);
  expect(sent().slice(2)).toEqual(["$SUPPORTFUNCTION"]);

  data(text("$SUPPORTFUNCTION,1,2;"));
  expect(sent().slice(3)).toEqual(["$IOSIGNALTYPEV3"]);
  // The questions go out 500 ms apart, whether or not the one before has been answered.
  vi.advanceTimersByTime(500);
  expect(sent().slice(4)).toEqual(["$UARTSET"]);
  vi.advanceTimersByTime(500);
  expect(sent().slice(5)).toEqual(["$SYSTEMINFO"]);

  data(text("$IOSIGNALTYPEV3,1*23,2*24;"));
  vi.advanceTimersByTime(4000);
  expect(phone.loading).toBe(true);
  data(text("$SYSTEMINFO;"));
  expect(phone.loading).toBe(false);
  // 1*23 and 2*24 become 206_23 and 206_24. There is no 211 entry since $UARTSET was never
  // answered, which doesn't keep the mask up: the answer to $SYSTEMINFO ends it.
  expect(tcp.functionList).toEqual(["02", "05", "09", "010", "1", "2", "206_23", "206_24", "117_null"]);
  expect(tcp.funcListMsg).toBe("$SYSTEMINFO;");
});

test("What a recorder leaves out of its functions is asked once more", () => {
  connect();
  vi.advanceTimersByTime(1000);
  data(text("$SUPPORTFUNCTION,1;"));
  vi.advanceTimersByTime(1000);
  data(text("$IOSIGNALTYPEV3;"));
  const before = sent().length;
  vi.advanceTimersByTime(4000);
  // Only what is still unanswered is asked anew; $IOSIGNALTYPEV3 has been answered and is left
  // alone.
  expect(sent().slice(before)).toEqual(["$UARTSET", "$SYSTEMINFO"]);
  expect(phone.loading).toBe(true);
  data(text("$UARTSET,a~49~,b~50~;") + text("$SYSTEMINFO;"));
  expect([phone.loading, tcp.functionList.includes("211_50")]).toEqual([false, true]);
});

test("What pages read doesn't pass for a list of functions that was left out", () => {
  connect();
  vi.advanceTimersByTime(1000);
  // These are answers to a page's own questions. Without $SUPPORTFUNCTION before them no list is
  // being read, so they must not fill one.
  data(text("$UARTSET,a~49~,b~50~;") + text("$SYSTEMINFO;"));
  expect([tcp.functionList, tcp.funcListMsg]).toEqual([[], ""]);
});

test("The mask ends after 3 s without any function list, and after 15 s without the last answer", () => {
  connect();
  vi.advanceTimersByTime(2999);
  expect(phone.loading).toBe(true);
  vi.advanceTimersByTime(1);
  expect(phone.loading).toBe(false);

  connect();
  vi.advanceTimersByTime(2999);
  data(text("$SUPPORTFUNCTION,1;"));
  // The 15 s run from the opening of the link, not from the first answer: 2999 + 11,000 is 13,999,
  // and 1001 more makes 15,000.
  vi.advanceTimersByTime(11_000);
  expect(phone.loading).toBe(true);
  vi.advanceTimersByTime(1001);
  expect(phone.loading).toBe(false);
});

test("A known list is not read again, unless its reading was cut short", () => {
  connect();
  vi.advanceTimersByTime(1000);
  data(text("$SUPPORTFUNCTION,1,2;"));
  // This link cuts the reading short after its first answer, so the list doesn't count as known
  // and is read in full.
  connect();
  answerAll();
  expect(tcp.functionList).toContain("211_50");

  connect();
  vi.advanceTimersByTime(1000);
  const before = sent().length;
  data(text("$SUPPORTFUNCTION,1,2;"));
  vi.advanceTimersByTime(1000);
  // The list is complete now: the same answer leads to no further question, and the mask ends at
  // once.
  expect([sent().length, phone.loading]).toEqual([before, false]);

  tcp.CLEAR_FUNCTION_LIST();
  data(text("$SUPPORTFUNCTION,1,2;"));
  expect(sent().at(-1)).toBe("$IOSIGNALTYPEV3");
});

test("Every frame reaches the observers once, however the data is split", () => {
  connect();
  // Two equal frames are two replies; nothing may be dropped as a repetition.
  data(text("$A,1;") + text("$A,1;"));
  expect(replies).toEqual([
    { code: "0f04", data: "$A,1;" },
    { code: "0f04", data: "$A,1;" },
  ]);

  const [one, two] = [text("$B;"), hexFrame(0x0300, [0])];
  // Eight hex digits are four bytes, not yet a frame, so nothing is told. The next data ends this
  // frame and begins another.
  data(one.slice(0, 8));
  expect(replies).toHaveLength(2);
  data(one.slice(8) + two.slice(0, 6));
  // The 0x8001 frame is taken out of the data but not told to observers, and `message` keeps the
  // reply before it.
  data(two.slice(6) + hexFrame(0x8001, [1, 2]));
  expect(replies.slice(2)).toEqual([
    { code: "0f04", data: "$B;" },
    { code: "0300", data: 0 },
  ]);
  expect(tcp.message).toEqual({ code: "0300", data: 0 });
});

test("A text and a picture may take several frames", () => {
  connect();
  const long = `$UARTSET,${"1~49~,".repeat(6000)};`;
  // A whole short text stands between the parts of the long one. It is told first, and the parts
  // around it must still be joined.
  data(packFrames(0x0f04, iconv.encode(long)).map(bytesToHex).join(text("$IOSTATE,1;")));
  expect(replies.splice(0).map((reply) => reply.data)).toEqual(["$IOSTATE,1;", long]);

  // The values run from 0 to 250 and so include 0x7d and 0x7e, which must be escaped within a
  // frame. The byte 2 after the picture is its channel.
  const picture = Uint8Array.from({ length: 70_000 }, (_, index) => index % 251);
  const frames = packFrames(0x0f06, Uint8Array.of(...picture, 2)).map(bytesToHex);
  expect(frames).toHaveLength(3);
  data(frames.join(""));
  const src = `data:image/jpg;base64,${decimalArrayToBinaryString(picture)}`;
  expect(replies).toEqual([{ code: "0f06", data: src, channel: 2 }]);
});

test("A damaged frame and the rest of a lost link don't hold up what follows", () => {
  connect();
  // The check code is overwritten with 00, so $A is dropped, while $B right behind it must still
  // be read.
  data(text("$A;").replace(/..7e$/, "007e") + text("$B;"));
  // Ten bytes of a frame that never ends. They must be forgotten with the link, or $C would be
  // taken for their continuation.
  data(text("$LOST;").slice(0, 20));
  event(600);
  event(0);
  data(text("$C;"));
  expect(replies.map((reply) => reply.data)).toEqual(["$B;", "$C;"]);
});

test("Exported parameter text doesn't touch the function list", () => {
  connect();
  answerAll();
  const before = [...tcp.functionList];
  // The exported text looks like an answer about functions, but its kind is 0x0f08; only 0x0f04
  // texts may change the list.
  data(hexFrame(0x0f08, "$SUPPORTFUNCTION,99;") + hexFrame(0x0f06, [1, 2, 3]));
  expect(replies.slice(-2).map((reply) => reply.code)).toEqual(["0f08", "0f06"]);
  expect(tcp.functionList).toEqual(before);
});

test("Link events are told as replies, with their data", () => {
  connect();
  event(201);
  event(203, { data: "[CFG]" });
  event(204, { data: [] });
  event(400);
  event(500, { msg: "refused" });
  // 400 and 500 are not told as replies, and 201 comes without a data field.
  expect(replies).toEqual([{ code: "201" }, { code: "203", data: "[CFG]" }, { code: "204", data: [] }]);
});

test("A lost link offers the login page once at a time, and only after a link", async () => {
  const answers: ((confirmed: boolean) => void)[] = [];
  const ask = () => {
    phone.modalAnswer = new Promise((answer) => answers.push(answer));
  };
  tcp.init();
  // No link had been open yet, so there is nothing whose loss the user should be asked about.
  event(601);
  expect(phone.modals).toHaveLength(0);

  ask();
  event(0);
  event(601);
  event(601);
  expect(phone.modals).toHaveLength(1);
  // Any index but 0 will do: it makes the return to 0 visible, at which the Wi-Fi watch opens a
  // link.
  tcp.SET_TCP_INDEX(7);
  answers[0]?.(false);
  await vi.waitFor(() => expect(tcp.disconnectConfirmShown).toBe(false));
  expect(phone.moves).toEqual([]);
  // The next look at the Wi-Fi opens a link.
  expect(tcp.tcpIndex).toBe(0);

  ask();
  event(601);
  expect(phone.modals).toHaveLength(2);
  answers[1]?.(true);
  await vi.waitFor(() => expect(phone.moves).toEqual(["reLaunch /pages/login/index"]));
  // Agreeing closes the link and puts the state back to what it is before a login, where -999
  // stands for no link.
  expect([tcp.TCPSocket, tcp.loginRom, tcp.status]).toEqual([null, 0, -999]);
  expect(phone.zanthe.callsOf("clientClose")).toHaveLength(1);
});

test("The link is tried on while the user is asked, and the recorder's first answer takes the question back", async () => {
  let answer = (_confirmed: boolean) => {};
  phone.modalAnswer = new Promise((resolve) => {
    answer = resolve;
  });
  connect();
  for (const _ of [1, 2]) {
    tcp.SET_TCP_INDEX(7);
    // The index goes back to 0 while the question is still open, so trying again doesn't wait for
    // the user. The short-lived connection must not take the question back either; that needs data
    // from the recorder.
    event(601);
    expect(tcp.tcpIndex).toBe(0);
    // It may take a connection and soon drop it.
    event(0);
  }
  tcp.SET_TCP_INDEX(7);
  const { signal } = phone.modals[0] ?? {};
  expect([phone.modals.length, phone.loading, signal?.aborted]).toEqual([1, false, false]);
  data(text("$WEB3VERSION,1;"));
  expect(signal?.aborted).toBe(true);
  answer(false);
  await vi.waitFor(() => expect(tcp.disconnectConfirmShown).toBe(false));
  // An answer that comes after the question was taken back changes nothing: the index stays 7, so
  // the working link isn't opened a second time.
  expect([tcp.tcpIndex, phone.moves]).toEqual([7, []]);
});

test("The Wi-Fi watch closes the link with the network and opens it again with the network", () => {
  const opened = () => phone.zanthe.callsOf("clientConnect").length;
  const closed = () => phone.zanthe.callsOf("clientClose").length;
  // Gives how many links have been opened and closed in all after one more look at the Wi-Fi.
  const tick = (wifiName: string) => {
    phone.zanthe.answers.getWifi = { wifiName };
    vi.advanceTimersByTime(1000);
    return [opened(), closed()];
  };
  connect();
  tcp.getTimeoutWifiInfo(1000);
  expect(tick("TVK_1")).toEqual([1, 0]);
  expect(tick("<unknown ssid>")).toEqual([1, 1]);
  expect([tcp.wifi.status, tcp.wifi.wifiName, tcp.status]).toEqual([2, "", -999]);
  expect(tick("TVK_1")).toEqual([2, 1]);
  expect(tick("TVK_1")).toEqual([2, 1]);
  // Index 0 opens a link although the network never went away, and without a close before it.
  tcp.SET_TCP_INDEX(0); // the application was shown again
  expect(tick("TVK_1")).toEqual([3, 1]);

  // A report that comes after the end of the watch must not open the link again.
  delete phone.zanthe.answers.getWifi;
  tcp.SET_TCP_INDEX(0);
  vi.advanceTimersByTime(1000);
  tcp.closeWifiInterval();
  phone.zanthe.emit("getWifi", { wifiName: "TVK_1" });
  vi.advanceTimersByTime(5000);
  expect(opened()).toBe(3);
});

test("An address set by hand outlives Wi-Fi reports until the logout", () => {
  const report = { wifiName: "TVK_1", wifiIp: "192.168.161.1", status: 1 };
  tcp.SET_TCP_IP("10.0.0.5");
  // The report carries another address, which must not replace the one set by hand; the logout
  // ends that preference.
  tcp.SET_WIFI_INFO(report);
  expect(tcp.tcpIp).toBe("10.0.0.5");
  tcp.SET_TCP_LOGOUT();
  tcp.SET_WIFI_INFO(report);
  expect(tcp.tcpIp).toBe("192.168.161.1");
});

test("No log line holds a command's fields", () => {
  connect();
  tcp.send({ code: 33536, text: "$WIFISET,Depot,115101099114101116;" });
  const log = getPrintLogSize().join();
  // The log keeps the command's name and leaves out its fields, while the recorder still gets the
  // whole text.
  expect(log).toContain("$WIFISET");
  expect(log).not.toContain("115101099114101116");
  expect(sent()).toContain("$WIFISET,Depot,115101099114101116;");
});

test("Without a link object commands are dropped, and the platform mode opens none", () => {
  // Nothing has called `init`, so there is no link object. The command is dropped and not kept for
  // a later link.
  tcp.send({ code: 36612, text: "$BUS" });
  tcp.SET_APP_TYPE(3);
  tcp.init();
  expect(phone.zanthe.calls).toEqual([]);
});

test("who turns to the platform leaves the recorder", () => {
  connect();
  tcp.getTimeoutWifiInfo(1000);
  switchAppType(3);
  // Five periods of the watch pass without a new link, and the query is dropped: clientClose stays
  // the last call.
  vi.advanceTimersByTime(5000);
  tcp.query("$BUS");
  expect(phone.zanthe.calls.map(({ name }) => name).slice(-2)).toEqual(["clientSend", "clientClose"]);
  expect(tcp.loginRom).toBe(0);
});
