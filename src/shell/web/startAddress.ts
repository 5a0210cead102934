import { channelNumbers } from "../../protocol/platform/channels.ts";
import { decimalArrayToBinaryString } from "../../protocol/recorder/hex.ts";
import {
  type OfflineToolQuery,
  offlineToolQuery,
  onlineAppQuery,
  platformToolQuery,
  wifiOnlineAppQuery,
} from "../../protocol/startQuery.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { launchVersion, versionType } from "../edition/edition.ts";
import { getTimeZone } from "../kit/dates.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { languageCode } from "../texts.ts";
import { isHapticEnabled } from "./haptics.ts";
import { getLocaleLanguage } from "./language.ts";

/** What the web applications know as the version of their shell. */
const SHELL_VERSION = "3.1.0";
/** Readers only look whether the key is there. */
const ON_PLATFORM = "platform";

/** The page that a menu entry's path names. */
export const routeOf = (path: string) => path.split("@")[0] ?? "";

function common(path: string) {
  const { topHeight, themeColor } = useAppStore().window;
  return {
    hash: routeOf(path),
    la: getLocaleLanguage(languageCode()),
    param: path,
    TimeZone: getTimeZone(),
    topHeight,
    version: SHELL_VERSION,
    versionType,
    themeColor,
    haptic: isHapticEnabled() ? 1 : 0,
  };
}

/** Where the device tool opens for a menu entry. */
export function toolAddress(path: string): string {
  const { appType } = useAppStore().window;
  const { functionList, runStatusList, functionListStr } = useTcpStore();
  const values: OfflineToolQuery = {
    ...common(path),
    appType,
    funcList: functionList.join(),
    runStatusList: runStatusList.join(),
    functionListStr,
    launchVersion,
  };
  if (appType === APP_TYPE.WIFI_TARVIK) return `/tool.html${offlineToolQuery(values)}`;

  const { deviceData, icInfo } = useCarStore();
  const { loginIp, videoIP, httpUserInfo, wsInfo, loginType } = useUserStore();
  const query = platformToolQuery({
    ...values,
    url: loginIp,
    videoUrl: videoIP,
    useMode: ON_PLATFORM,
    deviceId: deviceData.deviceId ?? "",
    nChnList: channelNumbers(deviceData.devMaxChn)
      .map((channel) => channel - 1)
      .join(),
    sessionId: httpUserInfo.sessionId ?? "",
    userData: 0,
    username: wsInfo.wsUserName,
    password: wsInfo.wsPwd,
    loginType,
    deviceName: deviceData.deviceName ?? "",
    icInfo: decimalArrayToBinaryString(new TextEncoder().encode(icInfo)),
  });
  return `/tool.html${query}`;
}

/** Where the online application opens for a menu entry. */
export function onlineAddress(path: string): string {
  const { appType, iosVersion } = useAppStore().window;
  if (appType === APP_TYPE.WIFI_TARVIK) return `/online.html${wifiOnlineAppQuery(common(path))}`;

  const { videoIP, httpUserInfo } = useUserStore();
  const query = onlineAppQuery({
    ...common(path),
    videoUrl: videoIP,
    useMode: ON_PLATFORM,
    deviceId: useCarStore().deviceData.deviceId ?? "",
    nChnList: "1",
    sessionId: httpUserInfo.sessionId ?? "",
    userData: 0,
    iosVersion,
  });
  return `/online.html${query}`;
}
