// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { h } from "vue";
import { openOnlinePage } from "../../test/onlinePage.ts";
import { handleAppMessage } from "./appMessages.ts";
import { useOnlineAppStore } from "./host/appStore.ts";
import { appBridge, postToApp } from "./host/bridge.ts";
import { useOnlineCarStore } from "./host/carStore.ts";
import { useOnlineUserStore } from "./host/userStore.ts";
import HeaderTab from "./kit/HeaderTab.vue";
import { socket, socketAddress } from "./platform/socket.ts";
import { t } from "./texts/catalogue.ts";

const closings = ({ posted }: { posted: { code: number }[] }) => posted.filter(({ code }) => code === 70013).length;

test("the shell's message ends the mask and leads to a login; a second one changes nothing", async () => {
  const page = await openOnlinePage("");
  const user = useOnlineUserStore();
  expect([page.text(), page.toast(), user.isLoggedIn]).toEqual([expect.stringContaining("home"), undefined, true]);
  expect(user.httpUserInfo.userGuid).toMatch(/-/);
  handleAppMessage({ code: 60000, body: { searchList: ["late"] } });
  expect(user.searchList).toEqual([]);
});

test("who logged in by a one-time code logs in with the encrypted password", async () => {
  const httpInfo = { ip: "http://127.0.0.1", port: 8337, username: "manager", password: "x", loginType: "code" };
  await openOnlinePage("", {
    init: { httpInfo },
    prepare: ({ users }) => Object.assign(users[0] ?? {}, { encryptedPwd: "x" }),
  });
  expect(useOnlineUserStore()).toMatchObject({ isLoggedIn: true, loginWsUrl: "ws://127.0.0.1:8337/ws" });
  expect(socketAddress({ ...httpInfo, port: "10211", platformType: 1 })).toBe("wss://127.0.0.1:10211/ws");
});

test.each(["", "former"])("the message's vehicle counts, not the address's one %j", async (deviceId) => {
  const { vehicle } = await openOnlinePage("", { start: { deviceId } });
  expect(useOnlineCarStore().deviceId).toBe(vehicle.deviceId);
});

test.each([
  ["en", {}, "google"],
  ["zh", {}, "amap"],
  ["en", { style: { app: { defaultMap: null } } }, "amap"],
  ["zh", { style: { app: { defaultMap: "yandex" } } }, "yandex"],
])("in %s, the user's record %j gives the map %s", async (la, permitAllData, map) => {
  await openOnlinePage("", { start: { la }, init: { permitAllData } });
  expect(useOnlineAppStore().defaultMap).toBe(map);
});

test.each([
  ["/videoReplay", { style: { app: { themeColor: "#006600" } } }, "#006600"],
  ["/videoReplay", {}, "#2266d8"],
  ["/trackPlay", { style: { app: { themeColor: "#006600" } } }, "#990000"],
])("on %s, the user's record %j gives the colour %s", async (route, permitAllData, colour) => {
  await openOnlinePage(route, { start: { themeColor: "#990000" }, init: { permitAllData } });
  expect(document.documentElement.style.getPropertyValue("--van-primary-color")).toBe(colour);
});

test.each([
  ["ru", "11", "Регистратор не найден"],
  ["ru", "011", "Устройство не найдено"],
  ["zh", "11", "未查询到该设备"],
  ["tw", "11", "未查詢到該裝置"],
  ["pt-BR", "", "Dispositivo não encontrado"],
  ["lv", "", "Ierīce nav atrasta"],
  ["", "", "Device not found"],
])("the language %j of edition %j", async (la, versionType, text) => {
  await openOnlinePage("", { start: { la, versionType } });
  expect([t("car.noSearchDevice"), t("car.acc[1]")]).toEqual([text, expect.stringContaining("ACC")]);
});

test("a silent shell: the mask ends, nothing is posted for a page, and Back still leaves", async () => {
  const page = await openOnlinePage("carAdd", { init: false });
  expect(page.toast()).toBe("Loading...");
  await page.pass(15_000);
  postToApp(70012, {});
  await page.back();
  await page.pass(300);
  expect([page.toast(), page.posted]).toEqual([undefined, [{ code: 70013, body: {} }]]);
});

test.each(["android", "ios"])("on %s Back leads through the own pages, then the host closes once", async (platform) => {
  const page = await openOnlinePage("carAdd", { init: { deviceInfo: { platform } } });
  await page.tap("-selectOrgan");
  await page.back();
  await page.pass(1000);
  expect([page.router.currentRoute.value.path, closings(page)]).toEqual(["/carAdd", 0]);
  await page.tap("-selectOrgan");
  expect([page.host.goBackOnePage?.(), page.host.goBackOnePage?.()]).toEqual([true, false]);
  await page.pass();
  await page.back();
  await page.back();
  await page.pass(1000);
  expect([page.router.currentRoute.value.path, closings(page)]).toEqual(["/carAdd", 1]);
});

test("the phone's Back key closes what lies open over a page, and then leaves the page", async () => {
  const page = await openOnlinePage("");
  await page.router.push("/rtl");
  await page.pass();
  await page.tap("-btn-toggle");
  await page.tap("-btn-alarmInfo");
  const press = async () => [page.host.goBackOnePage?.(), await page.pass(), page.router.currentRoute.value.path];
  expect([await press(), await press(), await press()]).toMatchObject([
    [true, undefined, "/rtl"],
    [true, undefined, "/"],
    [false, undefined, "/"],
  ]);
});

test("a Back that still waits for the platform doesn't lead out of the next page", async () => {
  const page = await openOnlinePage("");
  const beforeBack = () => new Promise((resolve) => setTimeout(resolve, 2000));
  page.router.addRoute({ path: "/slow", component: () => h(HeaderTab, { beforeBack }) });
  await page.router.push("/slow");
  await page.back();
  page.host.goBackOnePage?.();
  await page.router.push("/carAdd");
  await page.pass(10_000);
  expect([page.router.currentRoute.value.path, closings(page)]).toEqual(["/carAdd", 0]);
});

test("in another site's frame only that site is heard and spoken to", async () => {
  const site = "https://fleet.example";
  vi.stubEnv("VITE_EMBEDDING_ORIGIN", site);
  onTestFinished(() => void vi.unstubAllEnvs());
  const page = await openOnlinePage("", { init: false });
  const login = vi.spyOn(socket, "open").mockImplementation(() => {});
  const toParent = vi.spyOn(window.parent, "postMessage").mockImplementation(() => {});
  const hear = (data: object, origin = site, source: Window | null = window.parent) =>
    window.dispatchEvent(new MessageEvent("message", { data, origin, source }));

  hear({ code: 60000, body: {} }, "https://other.example");
  hear({ code: 60000, body: {} }, site, null);
  hear({ code: "60000", body: {} });
  expect(login).not.toHaveBeenCalled();
  hear({ code: 60000, body: {} });
  expect([login.mock.calls.length, useOnlineAppStore().deviceInfo.platform]).toEqual([1, "h5"]);

  page.host.callJSResult = vi.fn();
  hear({ code: "20058", body: { text: "$A;" } });
  expect(page.host.callJSResult).toHaveBeenCalledWith("$A;");
  appBridge.sendMessage(70018, {});
  expect([toParent.mock.calls, page.posted]).toEqual([[[{ code: 70018, body: {} }, site]], []]);
});

test("a lost socket comes back with its heartbeat; the user is told only when the platform has closed it for good", async () => {
  const page = await openOnlinePage("");
  const isTold = () => page.text().includes("The connection is lost");
  for (const [loss, attempts] of [
    ["error", 20],
    ["close", 4],
    ["close", 4],
  ] as const) {
    page.cutLine(loss);
    await page.pass(attempts * 3000);
    page.mendLine();
    await page.pass(3000);
  }
  page.asked.length = 0;
  await page.pass(6000);
  expect([page.asked, isTold()]).toEqual([["200", "200"], false]);

  page.cutLine("close");
  await page.pass(5 * 3000);
  expect(isTold()).toBe(true);
  page.mendLine();
  await page.pass(30_000);
  expect(socket.connected).toBe(false);
});
