// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { loadTexts } from "../texts.ts";
import LinkTest from "./LinkTest.vue";
import { getWifiInfo } from "./wifi.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  phone.ownNetwork = { addresses: ["192.168.0.7", "192.168.161.4", "10.0.0.2"], gateway: "192.168.161.1" };
  await loadTexts("en");
});

test("the link test page finds the phone's address without a link to a recorder", async () => {
  const { texts } = mounted(LinkTest);
  await vi.advanceTimersByTimeAsync(0);
  expect(texts("p")).toEqual(["192.168.161.4"]);
});

// Android gives "<unknown ssid>" when it can't or may not tell the name. It must count as no
// Wi-Fi, with an empty name and address, and not as a network of that name.
test.each([
  ["TVK_1", { wifiName: "TVK_1", wifiIp: "192.168.161.1", status: 1 }],
  ["<unknown ssid>", { wifiName: "", wifiIp: "", status: 2 }],
])("the network %s is %j", async (wifiName, record) => {
  phone.zanthe.answers.getWifi = { wifiName };
  expect(await getWifiInfo()).toEqual(record);
});
