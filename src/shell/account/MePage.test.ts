// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { loadTexts, t } from "../texts.ts";
import MePage from "./MePage.vue";

let phone: ReturnType<typeof useFakePhone>;
// The clock is fake in each test: the logo test measures the gap between taps, and the logout test
// needs the recorder's polling held still.
beforeEach(async () => {
  vi.useFakeTimers();
  phone = useFakePhone();
  await loadTexts("en");
});

let page: ReturnType<typeof mounted> | undefined;
/**
 * Unmounts the page of the previous test first, because the helpers below search the whole
 * document and would find its elements too. The new Pinia must be active before a store is used,
 * and the app type is set before the page mounts.
 */
async function open(appType: number) {
  page?.unmount();
  setActivePinia(createPinia());
  useAppStore().SET_APP_TYPE(appType);
  page = mounted(MePage);
  await nextTick();
}
const find = (name: string) => document.querySelector<HTMLElement>(`#src-views-me-${name}`);
/**
 * Joins the last character of each menu id, so menu-4 and menu-5 read "45". This works only while
 * the ids end in a single digit.
 */
const options = () => [...document.querySelectorAll("[id^=src-views-me-menu-]")].map(({ id }) => id.slice(-1)).join("");

test("nobody is logged in: the page offers the login alone", async () => {
  await open(1);
  expect([options(), find("btn-logout")]).toEqual(["", null]);
  find("btn-login")?.click();
  expect(phone.moves).toEqual(["navigateTo /pages/login/index"]);
});

test("two quick taps on the logo show the language option", async () => {
  await open(3);
  useUserStore().token = "1";
  const tapLogo = async (later: number) => {
    vi.advanceTimersByTime(later);
    find("img-logo")?.click();
    await nextTick();
    return options();
  };
  // The argument is the time since the tap before. A gap of 300 ms is too long and 299 ms is
  // enough, so option 3 appears only after the third tap.
  expect([await tapLogo(0), await tapLogo(300), await tapLogo(299)]).toEqual(["45", "45", "345"]);
  find("menu-4")?.click();
  expect(phone.moves).toEqual(["navigateTo /pagesG/views/webView/index?path=carAdd"]);
});

test("a logout asks first, then ends the recorder's link and forgets what belonged to it", async () => {
  await open(1);
  const [tcp, user, car] = [useTcpStore(), useUserStore(), useCarStore()];
  user.SET_WIFI_INFO({ username: "admin", password: "x" });
  user.SET_PERMIT_INFO("02");
  car.setDeviceData({ deviceId: "7" });
  tcp.functionList = ["02"];
  // Starts the Wi-Fi polling, so that the logout has an interval to end; wifiInterval must be null
  // afterwards.
  tcp.getTimeoutWifiInfo(1000);
  await nextTick();
  expect(find("text-wifiUsername")?.textContent?.trim()).toBe("admin");

  phone.modalAnswer = false;
  find("btn-logout")?.click();
  // Advancing by 0 ms lets the waiting promises run without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  expect([phone.modals[0]?.content, user.wifiInfo.username]).toEqual([t("me.confirmLogout"), "admin"]);

  phone.modalAnswer = true;
  find("btn-logout")?.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(phone.moves).toEqual(["reLaunch /pages/login/index"]);
  expect(phone.zanthe.callsOf("clientClose")).toHaveLength(1);
  expect([tcp.functionList, tcp.wifiInterval, user.permitInfo, car.deviceData]).toEqual([[], null, "", {}]);
  expect(find("btn-login")).not.toBeNull();
});
