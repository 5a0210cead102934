import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { decodeValue, maskedAddress, parseStartQuery } from "../../protocol/startQuery.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { onlineAddress, toolAddress } from "./startAddress.ts";

const path = "adas@$ADASCALIBRATION@0@5@ADAS@8@treeDemo 52#icon_home_8@10001@remote";

beforeEach(() => {
  useFakePhone();
  setActivePinia(createPinia());
  const tcp = useTcpStore();
  tcp.functionList = ["02", "23", "206_24&url=evil"];
  tcp.functionListStr = "02,23";
  tcp.runStatusList = ["ADAS"];
});

function usePlatform() {
  useAppStore().SET_APP_TYPE(3);
  const user = useUserStore();
  user.loginIp = "fleet:8337";
  user.videoIP = "fleet:8335";
  user.httpUserInfo = { sessionId: "s1" };
  user.wsInfo = { wsUserName: "x&url=host", wsPwd: "a&b=c#%d" };
  useCarStore().setDeviceData({ deviceId: "70001", deviceName: "50% 张#1&password=", devMaxChn: 4 });
  useCarStore().SET_IC_INFO("卡1");
}

test("over Wi-Fi the tool gets what the recorder told, behind a path with any signs", () => {
  expect(parseStartQuery(toolAddress(path))).toEqual({
    hash: "adas",
    la: "en",
    param: path,
    TimeZone: expect.stringMatching(/^[+-]$/),
    topHeight: "44",
    appType: "1",
    version: "3.1.0",
    funcList: "02,23,206_24urlevil",
    runStatusList: "ADAS",
    functionListStr: "02,23",
    versionType: "11",
    launchVersion: "0",
    themeColor: "#2979ff",
    haptic: "0",
  });
  expect(parseStartQuery(toolAddress("CarInfo@$BUS&url=evil?"))).toMatchObject({
    param: "CarInfo@$BUSurlevil",
    haptic: "0",
  });
});

test("names and passwords from the platform can't change where the tool logs in", () => {
  usePlatform();
  const query = parseStartQuery(toolAddress(path));
  expect(query).toMatchObject({ url: "fleet:8337", nChnList: "0,1,2,3", deviceId: "70001", appType: "3" });
  expect([query.username, query.password, query.deviceName].map((value) => decodeValue(value ?? ""))).toEqual([
    "x&url=host",
    "a&b=c#%d",
    "50% 张#1&password=",
  ]);
  expect(Buffer.from(query.icInfo ?? "", "base64").toString()).toBe("卡1");

  useCarStore().setDeviceData({ devMaxChn: 4e9 });
  expect(parseStartQuery(toolAddress(path)).nChnList).toMatch(/^0,1,.*,63$/);
});

test("the logged address opens no account", () => {
  usePlatform();
  const logged = maskedAddress(toolAddress(path)) + maskedAddress(onlineAddress("rtl"));
  for (const secret of ["url%3Dhost", "b%3Dc", "s1"]) expect(logged).not.toContain(secret);
  expect(logged).toContain("deviceId=70001");
});

test("the online application gets its values encoded", () => {
  usePlatform();
  const query = new URLSearchParams(onlineAddress("rtl@a&b").split("?")[1]);
  expect(Object.fromEntries(query)).toMatchObject({
    hash: "rtl",
    param: "rtl@a&b",
    themeColor: "#2979ff",
    iosVersion: "0",
  });
  useAppStore().SET_APP_TYPE(1);
  expect(onlineAddress("carAdd")).toMatch(/^\/online\.html\?hash=carAdd&la=en&param=carAdd&TimeZone=[+-]&haptic=0$/);
});
