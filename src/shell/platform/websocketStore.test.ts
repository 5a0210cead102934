/*
 * Drives the platform's socket store over a fake phone: replies go in as encoded frames on the
 * first socket, and the store's questions are decoded from what that socket has sent. Fake timers
 * let the pauses between questions be checked to the millisecond. Some tests choose a vehicle with
 * SET_DEVICE_ID alone, others with setCarAndFuncInfo, which also asks for its functions.
 */
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { sendBuffer } from "../../protocol/platform/frame.ts";
import { QlcsErrorRequestSchema } from "../../protocol/platform/gen/platform_pb.ts";
import {
  GetDeviceConfigByTextRequestSchema,
  GetDeviceConfigByTextResponseSchema,
  QlcsLogInResponseSchema,
} from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { createSampleVehicle } from "../../sample/recorder/vehicle.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { setCarAndFuncInfo } from "./vehicleChoice.ts";
import { useWebsocketStore } from "./websocketStore.ts";

let phone: ReturnType<typeof useFakePhone>;
let websocket: ReturnType<typeof useWebsocketStore>;
// The store lives in the active pinia and opens its socket through the phone, so both must be in
// place before init.
beforeEach(() => {
  vi.useFakeTimers();
  phone = useFakePhone();
  setActivePinia(createPinia());
  websocket = useWebsocketStore();
  websocket.init({ url: "ws://fleet/ws", user: { userName: "ann" } });
  phone.sockets[0]?.emit("open");
});

const receive = (bytes: Uint8Array) => phone.sockets[0]?.emit("message", bytes);
const textReply = (configStr: string) =>
  encodeData(codes.textReply, { configStr }, GetDeviceConfigByTextResponseSchema);
/**
 * Gives each question as vehicle and text; frames with another code drop out. It reads the first
 * socket only, so it would miss what is sent after a renewal.
 */
const queries = () =>
  (phone.sockets[0]?.sent ?? []).flatMap((bytes) => {
    const { code, body } = decodeData(bytes, GetDeviceConfigByTextRequestSchema);
    return code === codes.queryText ? [`${body.deviceId} ${body.configParam}`] : [];
  });

test("a list of functions is completed by three queries to the vehicle that is chosen by then", () => {
  websocket.SET_DEVICE_ID("70001");
  phone.loading = true;
  receive(textReply("$SUPPORTFUNCTION,36,62;"));
  expect(queries()).toEqual(["70001 $IOSIGNALTYPEV3"]);
  receive(textReply("$IOSIGNALTYPEV3,1*;"));
  vi.advanceTimersByTime(500);
  receive(textReply("$UARTSET,1;"));
  websocket.SET_DEVICE_ID("70002");
  // The pauses count from the list of functions: $UARTSET has gone out within 500 ms, and
  // $SYSTEMINFO is due at 1500. By now 500 + 999 = 1499 ms have passed.
  vi.advanceTimersByTime(999);
  expect(queries().slice(1)).toEqual(["70001 $UARTSET"]);
  vi.advanceTimersByTime(1);
  expect(queries().slice(2)).toEqual(["70002 $SYSTEMINFO"]);

  expect(useTcpStore().functionList).toEqual(expect.arrayContaining(["36", "62_1", "62_2"]));
  // Until the last answer funcListMsg stays empty, which readMissingFunctions takes for a reading
  // still to be done.
  expect([useTcpStore().funcListMsg, phone.loading]).toEqual(["", true]);
  receive(textReply("$SYSTEMINFO,1;"));
  expect([useTcpStore().funcListMsg, phone.loading]).toEqual(["$SYSTEMINFO,1;", false]);
});

test("a choice of vehicle renews the connection only while the last one owes an answer", () => {
  websocket.SET_DEVICE_ID("70001");
  websocket.recorder.query("$BUS");
  receive(textReply("$BUS,1;"));
  // This question stays unanswered but doesn't count as owed, so the next choice keeps the socket.
  // The unanswered $BUS further down does count.
  websocket.recorder.query("$IOSTATE,0");
  websocket.SET_DEVICE_ID("70002");
  expect(phone.sockets).toHaveLength(1);
  websocket.recorder.query("$BUS");
  websocket.SET_DEVICE_ID("70001");
  expect(phone.sockets).toHaveLength(2);
});

test("what is left of one vehicle's reading doesn't end the next one's before its time", () => {
  setCarAndFuncInfo({ deviceId: "70001" });
  for (const reply of ["$SUPPORTFUNCTION,36;", "$IOSIGNALTYPEV3,1*;"]) receive(textReply(reply));
  vi.advanceTimersByTime(500);
  receive(textReply("$UARTSET,1;"));
  setCarAndFuncInfo({ deviceId: "70002" });
  receive(textReply("$SUPPORTFUNCTION,36;"));
  // The $SYSTEMINFO left over from 70001 would fall due 1000 ms after the new choice, 70002's own
  // after 1500. At 1400 ms only a leftover timer could have sent it.
  vi.advanceTimersByTime(1400);
  expect(queries().slice(4)).toEqual(["70002 $IOSIGNALTYPEV3", "70002 $UARTSET"]);
  vi.advanceTimersByTime(100);
  expect(queries().slice(6)).toEqual(["70002 $SYSTEMINFO"]);
});

test("a recorder that leaves the question about its functions out is asked once more, one that is offline isn't", () => {
  const refusal = encodeData(codes.error, { requestCmdId: codes.queryText, errCode: 10546 }, QlcsErrorRequestSchema);
  // The vehicle is the same in each round, so an unanswered question doesn't renew the connection
  // that queries() reads.
  for (const [deviceState, answer] of [[1], [1, textReply("$SUPPORTFUNCTION,36;")], [1, refusal], [0]] as const) {
    setCarAndFuncInfo({ deviceId: "70001", deviceState });
    const before = queries().length;
    if (answer) receive(answer);
    vi.advanceTimersByTime(9000);
    const repeated = queries()
      .slice(before)
      .filter((query) => query.endsWith("$SUPPORTFUNCTION"));
    // Without an answer deviceState doubles as the expected number of repeats: 1 gives one, 0
    // none. The first question was sent before the count began.
    expect(repeated).toHaveLength(answer ? 0 : deviceState);
  }
});

test("whatever arrives, no page hears an exception, and the session goes on", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const text = vi.fn();
  useWebsocketStore().recorder.talk({ text });
  const vehicle = createSampleVehicle();
  const replies = ["$SUPPORTFUNCTION", "$IOSIGNALTYPEV3", "$UARTSET", "$SYSTEMINFO"].map((query) =>
    textReply(vehicle.query(query) ?? ""),
  );
  const login = { sessionId: "s", userId: 1, companyId: 1, serverInfoResp: [{ serverIp: "127.0.0.1" }] };
  for (const bytes of [...replies, encodeData(codes.logInReply, login, QlcsLogInResponseSchema)]) {
    // Cuts each reply at every length, from no bytes at all to the whole frame.
    for (let length = 0; length <= bytes.length; length++) receive(bytes.subarray(0, length));
  }
  // The fixed seed gives the same bytes in each run, so a failure can be repeated.
  let seed = 1;
  const random = () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed;
  };
  for (const code of Object.values(codes)) {
    for (let round = 0; round < 200; round++) {
      receive(
        sendBuffer(
          code,
          Uint8Array.from({ length: random() % 40 }, () => random() % 256),
        ),
      );
    }
  }
  receive(new Uint8Array(5_000_000).fill(255));
  await vi.advanceTimersByTimeAsync(2000);

  // Random frames may have reached the listener too; only the sound reply after them is to be
  // counted.
  text.mockClear();
  receive(textReply("$BUS,1;"));
  expect(text).toHaveBeenCalledExactlyOnceWith("$BUS,1;");
});
