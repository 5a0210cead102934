/*
 * Drives vehicle lookups, scans and refreshes against a faked phone and a mocked platform, then
 * checks the chosen vehicle in the car store, the page's list and the toasts. Replies are queued
 * on the mock before the call that takes them, so their order must follow the order of the calls.
 * The clock is fake: a reply held back by a timer, the lookup's 15 s watchdog and the masks move
 * only when a test advances it. Phone, stores and page are made anew before each test, but the
 * watchdog in lookup.ts is module state and outlives them.
 */
import { create } from "@bufbuild/protobuf";
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import {
  GetDeviceConfigByTextRequestSchema,
  GetDeviceNodeInfoRespSchema,
} from "../../protocol/platform/gen/provisional_pb.ts";
import type { DeviceNode } from "../../protocol/platform/lookup.ts";
import { decodeData } from "../../protocol/platform/messages.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore, type Vehicle } from "../platform/carStore.ts";
import { getDeviceDetail, searchDevicesByCondition } from "../platform/services.ts";
import { chooseAndLeave } from "../platform/vehicleChoice.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { loadTexts, t } from "../texts.ts";
import { queryCarList } from "./lookup.ts";
import { startHeartBeat } from "./refresh.ts";
import { chooseScannedVehicle } from "./scannedVehicle.ts";

// vitest moves this call above the imports, so the code under test gets the same two mocks.
// Another export of the module would be missing here.
vi.mock("../platform/services.ts", () => ({ getDeviceDetail: vi.fn(), searchDevicesByCondition: vi.fn() }));

const truck: DeviceNode = { current: { nodeName: "70001", nodeId: 5 }, deviceName: "B 123", maxChn: 4, deviceState: 1 };
/**
 * The store's form of `truck`: `nodeName` has become `deviceId`, `maxChn` has become `devMaxChn`,
 * and `deviceLowPower`, which the node lacks, is 0.
 */
const chosen = { devMaxChn: 4, deviceId: "70001", deviceName: "B 123", deviceState: 1, deviceLowPower: 0, nodeId: 5 };
const user = { userName: "ann" };

let phone: ReturnType<typeof useFakePhone>;
let page: { userInfo: object; deviceList: Partial<Vehicle>[] };
beforeEach(async () => {
  vi.useFakeTimers();
  // Drops queued replies and recorded calls, so that a leftover reply can't answer the next test
  // and `lastCall` belongs to the running one.
  vi.mocked(getDeviceDetail).mockReset();
  phone = useFakePhone();
  setActivePinia(createPinia());
  await loadTexts("en");
  page = { userInfo: user, deviceList: [] };
});

const reply = (...deviceNodeList: DeviceNode[]) => create(GetDeviceNodeInfoRespSchema, { deviceNodeList });
const find = (...nodes: DeviceNode[]) => vi.mocked(getDeviceDetail).mockResolvedValueOnce(reply(...nodes));

test("A vehicle found by its code is chosen, and its recorder is asked for its functions", async () => {
  useWebsocketStore().init({ url: "ws://fleet/ws", user: {} });
  phone.sockets[0]?.emit("open");
  // An old list, so that its clearing by the new choice can be seen.
  useTcpStore().functionList = ["1"];
  find(truck);
  await queryCarList("TVK0123456789ABCDE", page, "code", true);
  // Of the scanned text the platform is asked for eight digits, those after the first five
  // characters. The store keeps both: the digits as `isNowSearchSn`, the whole text as `sn`.
  expect(getDeviceDetail).toHaveBeenCalledWith({ httpUser: user, identifier: "23456789" });
  expect(useCarStore().deviceData).toMatchObject({
    ...chosen,
    isNowSearchSn: "23456789",
    sn: "TVK0123456789ABCDE",
  });
  expect(useTcpStore().functionList).toEqual([]);
  expect(useWebsocketStore().deviceId).toBe("70001");
  const sent = phone.sockets[0]?.sent.at(-1) ?? new Uint8Array();
  expect(decodeData(sent, GetDeviceConfigByTextRequestSchema).body).toMatchObject({
    deviceId: "70001",
    configParam: "$SUPPORTFUNCTION",
  });
  // The lookup's own mask has closed with the reply, while the app's loading sign stays on after
  // the recorder was asked; no answer comes here, and it is gone after 7 s.
  expect([phone.loading, useAppStore().window.isGlobalLoading]).toEqual([false, true]);
  vi.advanceTimersByTime(7000);
  expect(useAppStore().window.isGlobalLoading).toBe(false);
});

test("An offline or unknown vehicle is not chosen, and the last choice is cleared", async () => {
  const car = useCarStore();
  // Three ways into `refuse`: a vehicle is found but its state is 0; nothing is found; or two
  // different ids answer one serial number, where `bestMatch` gives none instead of the first.
  for (const [nodes, reason] of [
    [[{ ...truck, deviceState: 0 }], "car.noDevice"],
    [[], "car.noSearchDevice"],
    // The reply doesn't say which of them has the serial number.
    [[truck, { ...truck, current: { nodeName: "70002", nodeId: 6 } }], "car.selectCar"],
  ] as const) {
    car.setDeviceData(chosen);
    find(...nodes);
    await queryCarList("ABCM01234567890", page, "code");
    expect(car.deviceData).toEqual({});
    expect(phone.toasts.at(-1)).toBe(`SN:ABCM01234567890, ${t(reason)}`);
  }
  // This serial number is sent whole and with a type, unlike the one above, which is cut to its
  // digits.
  expect(getDeviceDetail).toHaveBeenCalledWith({ httpUser: user, identifier: "ABCM01234567890", identifierType: 3 });
});

test("An exact name or id wins over the first hit, whichever way it was scanned", async () => {
  const car = useCarStore();
  // The first hit contains both texts of the second: "A 123" holds "A 12" and "1390001" holds
  // "390001". Taking the first hit would therefore choose wrongly; only "A 1", which equals
  // neither name, falls back to it.
  const names = [
    { deviceId: "1390001", deviceName: "A 123" },
    { deviceId: "390001", deviceName: "A 12" },
  ];
  const nodes = names.map(({ deviceId, deviceName }, nodeId) => ({
    ...truck,
    deviceName,
    current: { nodeName: deviceId, nodeId },
  }));
  vi.mocked(searchDevicesByCondition).mockResolvedValue({ deviceInfo: names } as never);
  for (const [text, deviceId] of [
    ["a 12", "390001"],
    ["390001", "390001"],
    ["A 1", "1390001"],
  ] as const) {
    find(...nodes);
    await queryCarList(text, page, "code");
    expect(car.deviceData.deviceId).toBe(deviceId);
    // Cleared so that the second way can't pass on the result of the first.
    car.setDeviceData({});
    chooseScannedVehicle(text);
    await vi.advanceTimersByTimeAsync(1000);
    expect(car.deviceData.deviceId).toBe(deviceId);
  }
});

test("A search lists what it finds", async () => {
  find(truck, { ...truck, deviceState: undefined });
  await queryCarList("B 123", page);
  expect(page.deviceList.map((vehicle) => vehicle.deviceState)).toEqual([1, 0]);
  find();
  await queryCarList("B 124", page);
  expect([page.deviceList, phone.toasts]).toEqual([[], [t("car.noSearchDevice")]]);

  // A reply with an error code and no list counts as an empty list, and the code's text goes
  // before "nothing found".
  vi.mocked(getDeviceDetail).mockResolvedValueOnce({ errCode: 1008 });
  await queryCarList("B 123", page);
  expect(phone.toasts.at(-1)).toBe(t("errMsg.code1008"));

  find();
  await queryCarList("too-few-digits-1234567", page);
  expect(vi.mocked(getDeviceDetail).mock.lastCall?.[0].identifier).toBeUndefined();
});

test("Only the latest lookup reports that no answer came, and only its answer counts", async () => {
  let answerFirst = (_reply: ReturnType<typeof reply>) => {};
  vi.mocked(getDeviceDetail).mockReturnValueOnce(
    new Promise((answer) => {
      answerFirst = answer;
    }),
  );
  const first = queryCarList("A 1", page, "code");
  // A rejected request is only logged and leaves the watchdog running, so the user hears of it
  // when the time is up.
  vi.mocked(getDeviceDetail).mockRejectedValueOnce(new Error("no network"));
  vi.advanceTimersByTime(5000);
  await queryCarList("A 2", page, "code", true);
  answerFirst(reply(truck));
  await first;
  expect(useCarStore().deviceData).toEqual({});

  // Counted from the second lookup's start. The first one's watchdog would have fired 10 s into
  // this span, so the empty toasts show that the second lookup cleared it.
  vi.advanceTimersByTime(14_999);
  expect([phone.toasts, phone.loading]).toEqual([[], true]);
  vi.advanceTimersByTime(1);
  expect([phone.toasts, phone.loading]).toEqual([[`SN:A 2, ${t("errMsg.timeout")}`], false]);
});

test.each([
  ["the answer", () => reply(truck)],
  ["no vehicle", () => reply()],
])("After the user has chosen another vehicle %s to a scan changes nothing", async (_, answer) => {
  for (const scan of [() => queryCarList("A 1", page, "code"), () => chooseScannedVehicle("A 1")]) {
    // The answer comes at 12 s, after the user's own choice at 9 s but before the watchdog's 15 s,
    // so the reply itself has to be ignored.
    const late = new Promise((resolve) => setTimeout(() => resolve(answer()), 12_000)) as never;
    vi.mocked(getDeviceDetail).mockReturnValueOnce(late);
    vi.mocked(searchDevicesByCondition).mockReturnValueOnce(late);
    useCarStore().setDeviceData(chosen);
    scan();
    await vi.advanceTimersByTimeAsync(9000);
    useCarStore().setDeviceData({ deviceId: "70002" });
    phone.toasts.length = 0;
    await vi.advanceTimersByTimeAsync(120_000);
    expect([useCarStore().deviceData, phone.toasts]).toEqual([{ deviceId: "70002" }, []]);
  }
});

test("Who chooses the same vehicle again keeps it, whatever a scan finds later", async () => {
  useCarStore().setDeviceData(chosen);
  const late = new Promise((resolve) =>
    setTimeout(() => resolve(reply({ ...truck, current: { nodeName: "9", nodeId: 9 } })), 3000),
  );
  vi.mocked(getDeviceDetail).mockReturnValueOnce(late as never);
  queryCarList("A 1", page, "code");
  // The vehicle is the same before and after, so comparing ids wouldn't show the scan that a
  // choice was made; the answer at 3 s would replace it by "9".
  chooseAndLeave(chosen);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([useCarStore().deviceData.deviceId, phone.toasts]).toEqual(["70001", []]);
});

test("A refresh renews the chosen vehicle, unless it is gone or another was chosen meanwhile", async () => {
  const car = useCarStore();
  car.setDeviceData({ ...chosen, isNowSearchSn: "23456789" });
  // The wanted node is second and is matched by its `nodeId` 5, so taking the first would fail.
  find({ ...truck, current: { nodeName: "1", nodeId: 1 } }, { ...truck, deviceLowPower: 1 });
  expect(await startHeartBeat()).toBe(false);
  expect(vi.mocked(getDeviceDetail).mock.lastCall?.[0].identifier).toBe("23456789");
  expect(car.deviceData).toMatchObject({ deviceId: "70001", deviceLowPower: 1, isNowSearchSn: "23456789" });

  find();
  await startHeartBeat();
  expect(car.deviceData.deviceId).toBe("70001");

  car.setDeviceData({ deviceId: "70001" }); // as a link chooses it
  // Without a `nodeId` the node is matched by its name, "70001", and the refresh then fills in the
  // other fields.
  find({ ...truck, current: { nodeName: "1", nodeId: 1 } }, truck);
  await startHeartBeat();
  expect(car.deviceData).toMatchObject(chosen);

  find(truck);
  const refresh = startHeartBeat();
  // Falls between the request and its reply: the refresh compares the store's object with the one
  // it started from, and writes nothing when they differ.
  car.setDeviceData({ deviceId: "70002" });
  await refresh;
  expect(car.deviceData).toEqual({ deviceId: "70002" });
});
