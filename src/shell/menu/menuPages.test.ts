// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { type Component, nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useAppStore } from "../edition/appStore.ts";
import { matanceFuncs } from "../edition/functions.ts";
import { getOneArr } from "../edition/permits.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { loadTexts, t } from "../texts.ts";
import HomePage from "./HomePage.vue";
import OperationsPage from "./OperationsPage.vue";

// Vitest hoists this call above the imports, so the pages get this look-up too. Whatever code is
// scanned, the answer is vehicle 70001.
vi.mock("../vehicles/findVehicle.ts", () => ({
  findVehicle: async () => ({ deviceId: "70001", deviceName: "B 123" }),
}));

let phone: ReturnType<typeof useFakePhone>;
let tcp: ReturnType<typeof useTcpStore>;

beforeEach(async () => {
  vi.useFakeTimers();
  phone = useFakePhone();
  await loadTexts("en");
});

/**
 * Mounts a page as the phone would open it. The new Pinia must be active before a store is used,
 * and the type must be set before mounting because `useMenuPage` reads it once during setup. Type
 * 1 is a direct Wi-Fi link to the recorder, type 3 goes through the platform. The load and show
 * events are raised by hand.
 */
async function open(component: Component, appType: number) {
  setActivePinia(createPinia());
  const app = useAppStore();
  app.setCustomApp();
  app.SET_APP_TYPE(appType);
  tcp = useTcpStore();
  tcp.TCP_SOCkET(phone.zanthe.plugin);
  mounted(component);
  phone.page.load?.({});
  phone.page.show?.();
  await nextTick();
}
/**
 * Covers the entries of both pages, and searches the whole document rather than one component.
 */
const entries = () =>
  [...document.querySelectorAll("[id*=btn-menu-], [id*=operations-card-]")].map((entry) => entry.textContent?.trim());
/**
 * Without a button of exactly this title nothing is clicked and nothing fails here; the
 * expectation after it has to notice.
 */
const tap = (title: string) =>
  [...document.querySelectorAll("button")].find((button) => button.textContent?.trim() === title)?.click();
const asked = () => phone.zanthe.callsOf("clientSend").length;

/** The recorder's answer to the last question about its functions. */
async function report(...functionList: string[]) {
  tcp.functionList = functionList;
  // The watcher in `useMenuPage` looks at the list only once this message is set. A later report
  // repeats the same message, so then it is the changed list that triggers it.
  tcp.setFuncListMsg("$SYSTEMINFO;");
  await nextTick();
}

test("the home page offers what the recorder can do, and opens the page of an entry", async () => {
  await open(HomePage, 1);
  expect([phone.title, entries().length]).toEqual(["VELDO Control", 4]);
  useAppStore().SHOW_GLOBAL_LOADING();
  await report("02", "09");
  // The order is that of the menu, 09 before 02, and not that of the report.
  expect(entries()).toEqual([t("router.installMentor"), t("router.realVideo")]);
  expect(useAppStore().window.isGlobalLoading).toBe(false); // else it would lie over the operations
  await report("02", "09", "05"); // an answer that came late
  expect(entries()).toHaveLength(3);
  // At a recorder the reported functions are stored as the permits too, so a longer late report
  // has to extend them.
  expect(useUserStore().permitInfo).toBe("02,09,05");
  tap(t("router.installMentor"));
  expect(phone.moves).toEqual([
    "navigateTo /pagesB/views/webView/index?path=CarInfo@$BUS@0@2@carinfo@8@treeDemo_29@10001@remote",
  ]);
});

test("through the platform an entry needs a login, a vehicle, and a recorder that is awake", async () => {
  await open(HomePage, 3);
  expect(entries()).toEqual([]);
  const user = useUserStore();
  user.SET_PERMIT_INFO("02,03");
  await nextTick();

  // Declining the login question leaves the token unset, so the tap ends there.
  phone.modalAnswer = false;
  tap(t("router.realVideo"));
  expect(phone.modals[0]?.content).toBe(t("login.notLogin"));
  user.token = "1";
  tap(t("router.realVideo"));
  expect(phone.toasts).toEqual([t("car.selectCar")]);
  useCarStore().setDeviceData({ deviceId: "", deviceName: "" }); // nothing was found under a scanned code
  tap(t("router.realVideo"));
  expect(phone.toasts).toEqual([t("car.selectCar"), t("car.selectCar")]);
  // From here on login and vehicle are in place, which leaves the low power as the one obstacle.
  useCarStore().setDeviceData({ deviceId: "70001", deviceLowPower: 1 });
  tap(t("router.realVideo"));
  await nextTick();
  expect(document.body.textContent).toContain(t("lowPower.deviceLow"));
  expect(phone.moves).toEqual([]);
  // Whether low power blocks depends on the entry: the location still opens for the same vehicle.
  tap(t("router.realLocation"));
  expect(phone.moves).toEqual(["navigateTo /pagesG/views/webView/index?path=rtl"]);
});

test("through the platform nothing is offered while the permits are being read", async () => {
  for (const page of [HomePage, OperationsPage]) {
    await open(page, 3);
    await report("02", "36");
    // The recorder's functions are known by now, but `offered` returns empty menus until the
    // permits have arrived.
    expect([entries(), useAppStore().function.filterFunc]).toEqual([[], []]);
    useUserStore().SET_PERMIT_INFO("02,36");
    await nextTick();
    expect(entries()).toHaveLength(1);
    // `entries` reads the whole document, so the first page's elements must go before the second
    // page is opened.
    document.body.replaceChildren();
  }
  // The platform tells nothing of a user whom it doesn't name.
  await open(HomePage, 3);
  await report("02");
  useUserStore().SET_PERMIT_REQ({ sessionId: "s1" });
  await nextTick();
  // No permits will come for this session, so the home menu falls back on the recorder's functions
  // alone.
  expect(entries()).toEqual([t("router.realVideo")]);
});

test("the operations page asks again for functions that are missing, and says when none come", async () => {
  await open(OperationsPage, 1);
  // The position calibration needs the platform.
  expect([asked(), entries().length]).toEqual([1, getOneArr(matanceFuncs).length - 1]);
  // Hiding the page stops the wait, so ten seconds in the background bring no message. The next
  // show asks again and starts a full ten seconds anew.
  phone.page.hide?.();
  vi.advanceTimersByTime(10_000);
  expect(phone.toasts).toEqual([]);
  phone.page.show?.();
  vi.advanceTimersByTime(9999); // on a slow line the list may still be on its way
  expect(phone.toasts).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(phone.toasts).toEqual([t("ops.deviceFuncFail")]);

  phone.page.show?.();
  await report("23", "211_49");
  vi.advanceTimersByTime(10_000);
  expect(entries()).toEqual([t("router.carInfo"), t("router.comInfo")]);
  expect(useAppStore().function.filterFunc).toHaveLength(2);
  phone.page.show?.();
  // The first three shows asked, as the list was still empty; the fourth finds it filled and
  // doesn't. The single toast is the one from before the report.
  expect([asked(), phone.toasts.length]).toEqual([3, 1]);
});

test("a menu that the user has emptied himself doesn't say that he lacks the right", async () => {
  await open(HomePage, 1);
  const reason = () => document.querySelector(".van-empty")?.textContent;
  await report("02");
  // This is a filled string, so `menus` filters by it, and it matches no function id. The menu is
  // empty by choice.
  useUserStore().SET_PERMIT_INFO("false");
  await nextTick();
  expect([entries(), reason()]).toEqual([[], t("query.noData")]);
  // The recorder still reports only 02, which the permit 10 doesn't cover. The menu stays empty,
  // but now for want of a right.
  useUserStore().setWifiPermission("10");
  await nextTick();
  expect(reason()).toBe(t("errMsg.code1009"));
});

test("a network that comes back has its recorder asked once", async () => {
  await open(OperationsPage, 1);
  await report("23");
  // The link drops (2), returns (1) and is reported once more unchanged. Only the return asks,
  // which makes two questions with the one on opening.
  for (const status of [2, 1, 1]) {
    tcp.SET_WIFI_INFO({ wifiName: "TVK_1", wifiIp: "", status });
    await nextTick();
  }
  expect(asked()).toBe(2);
});

test("the operations follow permits that arrive after the page", async () => {
  await open(OperationsPage, 3);
  useUserStore().SET_PERMIT_INFO("02,36");
  await nextTick();
  // Permit 02 belongs to the home menu, so only 36 shows up here.
  expect(entries()).toEqual([t("router.dataInfo")]);
  expect(useAppStore().function.filterFunc).toHaveLength(1);
});

test("a function that is tapped while a scanned vehicle is looked up opens for that vehicle", async () => {
  await open(OperationsPage, 3);
  useUserStore().token = "1";
  useUserStore().SET_PERMIT_INFO("36");
  await nextTick();
  // Another vehicle is already chosen, so without the wait in `openAfter` the function would open
  // for 70002.
  useCarStore().setDeviceData({ deviceId: "70002" });
  phone.page.h5Qrcode?.({ code: "B 123" });
  tap(t("router.dataInfo"));
  await nextTick();
  // The look-up is still running: the mask is up and no page has been opened.
  expect([phone.moves, phone.loading]).toEqual([[], true]);
  // The asynchronous variant also lets promises settle between timers, which the mocked look-up
  // needs.
  await vi.advanceTimersByTimeAsync(1000);
  expect([useCarStore().deviceData.deviceId, phone.moves.length, phone.loading]).toEqual(["70001", 1, false]);
});

test("a scanned vehicle is asked for its functions like any other", async () => {
  await open(OperationsPage, 3);
  await report("23");
  phone.page.h5Qrcode?.({ code: "B 123" });
  await vi.advanceTimersByTimeAsync(1000);
  // The old vehicle's functions must be dropped with the change, or its menu would be offered for
  // the new one.
  expect([useCarStore().deviceData, useWebsocketStore().deviceId, tcp.functionList]).toEqual([
    { deviceId: "70001", deviceName: "B 123" },
    "70001",
    [],
  ]);
});
