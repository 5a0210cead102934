// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { expect, test } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { loadTexts, t } from "../texts.ts";
import { useTcpStore } from "./tcpStore.ts";
import WifiInfo from "./WifiInfo.vue";

test("The line follows the network's name and opens the Wi-Fi settings", async () => {
  const phone = useFakePhone();
  await loadTexts("en");
  // The store must be active before it is first used and before the component is mounted, so that
  // both work on the same instance.
  setActivePinia(createPinia());
  const tcp = useTcpStore();
  const { root } = mounted(WifiInfo);
  // Vue updates the DOM asynchronously; without waiting for the next tick the text would still be
  // that of the previous state.
  const shown = async () => {
    await nextTick();
    return root.textContent;
  };

  tcp.SET_WIFI_INFO({ wifiName: "TVK_1", wifiIp: "", status: 1 });
  expect(await shown()).toBe(`WIFI:TVK_1${t("wifi.status2")}`);
  tcp.SET_WIFI_INFO({ wifiName: "TVK_1", wifiIp: "", status: 2 });
  // The status went from 1 to 2 but the text stays, as the name is still there.
  expect(await shown()).toBe(`WIFI:TVK_1${t("wifi.status2")}`);
  // The same status 2 with an empty name changes the text, so the name decides and not the status.
  tcp.SET_WIFI_INFO({ wifiName: "", wifiIp: "", status: 2 });
  expect(await shown()).toBe(`WIFI:${t("wifi.status1")}`);
  root.querySelector("button")?.click();
  expect(phone.wifiSettingsOpened).toBe(1);
});
