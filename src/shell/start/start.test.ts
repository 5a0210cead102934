/*
 * Runs useStart against a fake phone and plays the application's launch, show and hide by hand.
 * With no query the edition starts in Wi-Fi mode, where the network is watched; a start query or
 * applyAppType(3) leads to the platform, where sessions end and come back. The user store is real
 * except for login, logout and refreshLogin, so the tests see when these are called without a
 * server. Logins are really written to the fake phone's storage and read back.
 */
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { recordServer } from "../login/server/servers.ts";
import { applyAppType } from "../platform/appType.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getCarTree } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { type PlatformLogin, readLogin, saveLogin } from "../storage/logins.ts";
import { t } from "../texts.ts";
import { queryCarList } from "../vehicles/lookup.ts";
import { useStart } from "./start.ts";

// Vitest moves these calls above the imports, so start.ts and this test both get the mocks.
vi.mock("../platform/services.ts", () => ({ getCarTree: vi.fn() }));
vi.mock("../vehicles/lookup.ts", () => ({ queryCarList: vi.fn() }));

let phone: ReturnType<typeof useFakePhone>;
let user: ReturnType<typeof useUserStore>;

// The module mocks outlive a test and are reset here. The spies sit on the same store that
// useStart picks up, as both use the active pinia, and useStart comes last because it registers
// its handlers with the new phone.
beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(getCarTree).mockReset().mockResolvedValue(false);
  vi.mocked(queryCarList).mockReset();
  phone = useFakePhone();
  setActivePinia(createPinia());
  user = useUserStore();
  vi.spyOn(user, "login").mockResolvedValue(true);
  vi.spyOn(user, "logout").mockReturnValue();
  vi.spyOn(user, "refreshLogin").mockResolvedValue(true);
  useStart();
});

const start = (query = {}) => {
  phone.app.launch?.({ query });
  phone.app.show?.();
};
const asked = () => phone.zanthe.callsOf("getWifi").length;
const wifi = () => useTcpStore().wifi;

test("the launch brings the edition's look and the phone's data", () => {
  start();
  const { window } = useAppStore();
  expect(window).toMatchObject({ appType: 1, topHeight: 24, platform: "android" });
  expect(window.customAppInfo.account.homeTitle).toBe("VELDO Control");
  expect(phone.orientation).toBe("portrait-primary");
  expect(phone.moves).toEqual([]);
});

test("a missing network is asked for every 2 s until it is there, and never in the background", () => {
  start();
  expect(asked()).toBe(1);
  // This name counts as no network at all: the name is stored empty, and the asking goes on.
  phone.zanthe.emit("getWifi", { wifiName: "<unknown ssid>" });
  expect(wifi()).toMatchObject({ wifiName: "", wifiIp: "192.168.161.1", status: 2 });
  phone.zanthe.emit("startWifiMonitor", { wifiName: 7 });
  vi.advanceTimersByTime(4000);
  // The first question and those after 2 and 4 s make three; the monitor's name that is no string
  // changes nothing.
  expect(asked()).toBe(3);
  phone.zanthe.emit("getWifi", { wifiName: "TVK_1" });
  expect(wifi()).toMatchObject({ wifiName: "TVK_1", status: 1 });
  vi.advanceTimersByTime(9000);
  expect(asked()).toBe(3);

  phone.zanthe.emit("startWifiMonitor", { wifiName: "" });
  phone.app.hide?.();
  // An answer that arrives after hide() must not start the asking again.
  phone.zanthe.emit("getWifi", { wifiName: "" });
  vi.advanceTimersByTime(9000);
  expect([asked(), phone.zanthe.callsOf("stopWifiMonitor").length]).toEqual([3, 1]);
  phone.app.show?.();
  expect(asked()).toBe(4);
});

test("a platform session ends in the background and comes back, unless the user has logged out", async () => {
  const login: PlatformLogin = {
    username: "ann",
    password: "secret",
    platformType: 1,
    ip: "10.0.0.1",
    port: "8337",
    isRemember: false,
  };
  const comeBack = async () => {
    phone.app.hide?.();
    phone.app.show?.();
    // The session is renewed asynchronously, so the calls are counted only after the stored login
    // has been read here as well. The count runs on over the whole test: 0, 1 and still 1.
    await readLogin("httpInfo");
    return vi.mocked(user.refreshLogin).mock.calls.length;
  };
  start();
  applyAppType(3);
  expect(await comeBack()).toBe(0); // nobody has logged in yet
  await saveLogin("httpInfo", login);
  expect(await comeBack()).toBe(1);
  expect(user.refreshLogin).toHaveBeenCalledWith(
    expect.objectContaining({ userInfo: { userInfo: login, serve: login } }),
  );
  expect(user.logout).toHaveBeenCalledTimes(2);

  user.SET_USER_LOGOUT();
  expect(await comeBack()).toBe(1);
});

/**
 * The empty password is deliberate: submit refuses a query only when a field is undefined.
 */
const query = { username: "ann", password: "", ip: "10.0.0.1", port: "8337" };

test.each([true, false])("before a login to a stranger's server the user is asked; he answers %s", async (agrees) => {
  phone.modalAnswer = agrees;
  start(query);
  // Until the user has answered, submit neither opens a page nor logs in.
  expect([phone.moves, user.login]).toEqual([[], expect.toSatisfy((login) => !login.mock.calls.length)]);
  // Lets the promises settle and also covers the 200 ms that submit waits before it looks a
  // vehicle up.
  await vi.advanceTimersByTimeAsync(250);
  expect(phone.modals).toMatchObject([{ content: t("login.newServer", { server: "10.0.0.1:8337" }) }]);
  expect(vi.mocked(user.login).mock.calls.length).toBe(agrees ? 1 : 0);
  expect(phone.stored.has("storage_httpInfo")).toBe(agrees);
});

test("a start query logs in to the platform, keeps the login and chooses the vehicle", async () => {
  const root = { id: 1, name: "Depot" };
  vi.mocked(getCarTree).mockResolvedValue([root] as never);
  // A recorded server needs no question, so submit gets as far as reLaunch without waiting, and
  // the move can be checked right after start().
  recordServer(query);
  start({ ...query, to: "0", deviceId: "70001" });
  expect(phone.moves).toEqual(["reLaunch /pages/home/index"]);
  expect(useAppStore().window.appType).toBe(3);
  await vi.advanceTimersByTimeAsync(250);
  expect([useCarStore().rootTreeNode, phone.stored.get("storage_appType")]).toEqual([root, "3"]);
  expect(queryCarList).toHaveBeenCalledWith("70001", expect.anything(), "code");
  const { username, ...server } = { ...query, platformType: 1 };
  // Neither "to" nor the vehicle is kept with the login.
  expect(await readLogin("httpInfo")).toEqual({ username, ...server, isRemember: true });
  expect(await readLogin("httpInfoList")).toMatchObject([{ ip: "10.0.0.1", user: [{ username }] }]);
  // The show() that follows the launch already finds the platform's mode, but no session has ended
  // behind, so it renews none.
  expect(user.refreshLogin).not.toHaveBeenCalled();
});

test("a refused login says why and keeps nothing, and the vehicle is looked up all the same", async () => {
  vi.mocked(user.login).mockResolvedValue({ err: "Wrong password" });
  recordServer({ ...query, ip: "http://10.0.0.1" });
  start({ ...query, deviceId: "70001" });
  expect(phone.moves).toEqual(["reLaunch /pages/operations/index"]);
  await vi.advanceTimersByTimeAsync(250);
  expect(phone.toasts).toEqual(["Wrong password"]);
  // Only a successful login is remembered, while the lookup is set going after either result.
  expect([await readLogin("httpInfo"), vi.mocked(queryCarList).mock.calls.length]).toEqual([null, 1]);
  expect(phone.stored.get("storage_appType")).toBe("3"); // the login page then offers the platform
});

test("a start query without the login's fields leaves the login page open", () => {
  // A vehicle alone is enough for asksForLogin, but submit then finds the login's fields missing
  // and returns before it changes anything.
  start({ deviceId: "70001" });
  expect([phone.moves, vi.mocked(user.login).mock.calls]).toEqual([[], []]);
});
