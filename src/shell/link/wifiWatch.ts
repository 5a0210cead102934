import type { Zanthe } from "../../phone/phone.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { PrintLog } from "../storage/printLog.ts";
import { buildWifiInfo, type WifiRecord } from "./wifi.ts";

/** What the watches need of the link store. */
interface LinkStore {
  bridge: Zanthe;
  appType: number;
  tcpIndex: number;
  isFirst: boolean;
  SET_WIFI_INFO(wifi: WifiRecord): void;
  init(): void;
  loseLink(): void;
}

/** The store's status while no link is up. */
export const NO_LINK = -999;
const FALLBACK_PERIOD = 2000;

/** Asks for the phone's network again and again, until the interval is cleared. */
export const pollWifi = ({ bridge }: LinkStore, period: number, take: (report: { wifiName: string }) => void) =>
  Number(setInterval(() => bridge.getWifi(take), period));

/** The link closes with the network and comes back with it. */
export function keepLink(tcp: LinkStore, report: { wifiName: string }) {
  const wifi = buildWifiInfo(report);
  tcp.SET_WIFI_INFO(wifi);
  if (tcp.appType !== APP_TYPE.WIFI_TARVIK) return;
  if (wifi.status === 1) {
    tcp.tcpIndex++;
    if (!tcp.isFirst && tcp.tcpIndex === 1) {
      PrintLog.log("重新连接tcp");
      tcp.init();
    }
  } else {
    tcp.tcpIndex = 0;
    tcp.loseLink();
    tcp.bridge.clientClose();
  }
  tcp.isFirst = false;
}

/** Keeps the phone's network in the store, until the returned function is called. */
export function followWifi(tcp: LinkStore): () => void {
  let isFollowing = true;
  let poll: number | undefined;

  function takeReport(report?: { wifiName?: unknown }) {
    if (!report || !isFollowing) return;
    const wifi = buildWifiInfo(report);
    tcp.SET_WIFI_INFO(wifi);
    // Some phones tell a change late or never, so a missing network is asked for again and again.
    if (wifi.status !== 1) poll ??= pollWifi(tcp, FALLBACK_PERIOD, takeReport);
    else stopPoll();
  }
  function stopPoll() {
    clearInterval(poll);
    poll = undefined;
  }

  tcp.bridge.getWifi(takeReport);
  tcp.bridge.startWifiMonitor(takeReport);
  return () => {
    isFollowing = false;
    stopPoll();
    tcp.bridge.stopWifiMonitor();
  };
}
