import { useTcpStore } from "../link/tcpStore.ts";
import { buildWifiInfo, type WifiRecord } from "../link/wifi.ts";
import { PrintLog } from "../storage/printLog.ts";

const PERIOD = 2000;

let isFollowing = false;
let poll: ReturnType<typeof setInterval> | undefined;

/** Keeps the phone's network in the link store while the application is in front. */
export function followWifi() {
  const { bridge } = useTcpStore();
  isFollowing = true;
  bridge.getWifi(takeReport);
  bridge.startWifiMonitor(takeReport);
}

export function leaveWifi() {
  isFollowing = false;
  stopWifiPollFallback();
  useTcpStore().bridge.stopWifiMonitor();
}

function takeReport(report?: { wifiName?: unknown }) {
  if (!report || !isFollowing) return;
  const wifi = buildWifiInfo(report);
  useTcpStore().SET_WIFI_INFO(wifi);
  syncWifiPollFallback(wifi);
}

/** Some phones tell a change late or never, so a missing network is asked for again and again. */
function syncWifiPollFallback({ status, wifiName }: WifiRecord) {
  if (status !== 1) return ensureWifiPollFallback();
  if (poll) PrintLog.log("The phone is in a network again", wifiName);
  stopWifiPollFallback();
}

function ensureWifiPollFallback() {
  poll ??= setInterval(() => useTcpStore().bridge.getWifi(takeReport), PERIOD);
}

function stopWifiPollFallback() {
  clearInterval(poll);
  poll = undefined;
}
