import type { Zanthe } from "../../phone/phone.ts";
import { WIFI_IP } from "../../protocol/recorder/address.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { PrintLog } from "../storage/printLog.ts";
import { buildWifiInfo, type WifiRecord } from "./wifi.ts";

/** What the link store knows of the phone's Wi-Fi until the watch has seen it, and after a logout. */
export const noWifi = () => ({
  tcpIp: WIFI_IP,
  /** `wifiInputIp`: the address that a login set by hand. */
  wifi: { status: 1, wifiName: "", wifiIp: "", wifiInputIp: "" },
  /** Watch ticks with a network since it was last missing. */
  tcpIndex: 0,
});

/** What the watches need of the link store. */
interface LinkStore extends ReturnType<typeof noWifi> {
  bridge: Zanthe;
  appType: number;
  wifiInterval: number | null;
  isFirst: boolean;
  SET_WIFI_INFO(wifi: WifiRecord): void;
  SET_INTERVAL_TIME(interval: number | null): void;
  init(): void;
  loseLink(): void;
}

/** The store's status while no link is up. */
export const NO_LINK = -999;
const FALLBACK_PERIOD = 2000;

export const wifiActions = {
  SET_TCP_IP(this: LinkStore, address: string) {
    this.tcpIp = address;
    this.wifi.wifiInputIp = address;
  },
  SET_WIFI_INFO(this: LinkStore, { wifiName, wifiIp, status }: WifiRecord) {
    Object.assign(this.wifi, { wifiName, wifiIp, status });
    this.tcpIp = this.wifi.wifiInputIp || wifiIp;
  },
  SET_TCP_INDEX(this: LinkStore, index: number) {
    this.tcpIndex = index;
  },
  SET_INTERVAL_TIME(this: LinkStore, interval: number | null) {
    this.wifiInterval = interval;
  },
  /** Watches the phone's Wi-Fi: the link closes with the network and comes back with it. */
  getTimeoutWifiInfo(this: LinkStore, period: number) {
    clearInterval(this.wifiInterval ?? undefined);
    const watch = pollWifi(this, period, (report) => {
      if (this.wifiInterval === watch) keepLink(this, report);
    });
    this.SET_INTERVAL_TIME(watch);
  },
  closeWifiInterval(this: LinkStore) {
    PrintLog.log("关闭wifi");
    clearInterval(this.wifiInterval ?? undefined);
    this.SET_INTERVAL_TIME(null);
  },
};

/** Asks for the phone's network again and again, until the interval is cleared. */
const pollWifi = ({ bridge }: LinkStore, period: number, take: (report: { wifiName: string }) => void) =>
  Number(setInterval(() => bridge.getWifi(take), period));

/** The link closes with the network and comes back with it. */
function keepLink(tcp: LinkStore, report: { wifiName: string }) {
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
