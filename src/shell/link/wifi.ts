import { phone } from "../../phone/phone.ts";
import { WIFI_IP } from "../../protocol/recorder/address.ts";

export interface WifiRecord {
  wifiName: string;
  wifiIp: string;
  /** 1 network present, 2 none */
  status: number;
}

/** What a report of the plug-in means. A phone that may not tell the network's name reports one with "unknown" in it. */
export function buildWifiInfo(report: { wifiName?: unknown }): WifiRecord {
  const name = typeof report.wifiName === "string" ? report.wifiName : "";
  const wifiName = name.includes("unknown") ? "" : name;
  return { wifiIp: WIFI_IP, wifiName, status: wifiName ? 1 : 2 };
}

export const openWifiSettingPage = () => phone.device.openWifiSettings();

/** No application imports this. */
export const getRouterIp = async () => (await phone.network.ownNetwork()).gateway;

/**
 * The network that the phone is in, with its router's address; status 0 when the phone can't tell.
 * No application imports this.
 */
export async function getWifiInfo(): Promise<WifiRecord> {
  try {
    const record = buildWifiInfo(await new Promise((report) => phone.zanthe.getWifi(report)));
    return { ...record, wifiIp: record.wifiName && (await getRouterIp()) };
  } catch {
    return { wifiName: "", wifiIp: "", status: 0 };
  }
}
