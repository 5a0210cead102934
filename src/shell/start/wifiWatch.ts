import { useTcpStore } from "../link/tcpStore.ts";
import { buildWifiInfo } from "../link/wifi.ts";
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
  stopPoll();
  useTcpStore().bridge.stopWifiMonitor();
}

/** Some phones tell a change late or never, so a missing network is asked for again and again. */
function takeReport(report?: { wifiName?: unknown }) {
  if (!report || !isFollowing) return;
  const tcp = useTcpStore();
  const wifi = buildWifiInfo(report);
  tcp.SET_WIFI_INFO(wifi);
  if (wifi.status !== 1) {
    poll ??= setInterval(() => tcp.bridge.getWifi(takeReport), PERIOD);
  } else if (poll) {
    PrintLog.log("The phone is in a network again", wifi.wifiName);
    stopPoll();
  }
}

function stopPoll() {
  clearInterval(poll);
  poll = undefined;
}
