import { isSNValid, processDeviceSN } from "./serialNumber.ts";

/** Old serial numbers go by a kind of their own. */
const OLD_SERIAL_NUMBER = 3;

/** How the platform describes a vehicle. */
export interface DeviceNode {
  maxChn?: number;
  current?: { nodeName: string; nodeId: number };
  deviceName?: string;
  companyName?: string;
  deviceState?: number;
  deviceInAlarm?: number;
  deviceAccState?: number;
  deviceLowPower?: number;
  deviceIsLocated?: number;
}

/** What the platform is asked for a text that may be a plate, a serial number or a device id. */
export function lookupOf(text: string): { identifier?: string; identifierType?: number } {
  const kind = isSNValid(text);
  if (kind === "old") return { identifier: text, identifierType: OLD_SERIAL_NUMBER };
  return { identifier: kind === "new" ? (processDeviceSN(text) ?? undefined) : text };
}

/** The vehicle as the applications keep it; states that the platform leaves out are 0. */
export const toVehicle = (node: DeviceNode) => ({
  devMaxChn: node.maxChn ?? 0,
  deviceId: node.current?.nodeName ?? "",
  deviceName: node.deviceName ?? "",
  companyName: node.companyName ?? "",
  deviceState: node.deviceState ?? 0,
  deviceInAlarm: node.deviceInAlarm ?? 0,
  deviceAccState: node.deviceAccState ?? 0,
  deviceLowPower: node.deviceLowPower ?? 0,
  deviceIsLocated: node.deviceIsLocated ?? 0,
  nodeId: node.current?.nodeId ?? 0,
});

/** What a chosen vehicle is called. One without a plate, as when it was added by its serial number, has its device id. */
export const vehicleName = ({ deviceName, deviceId }: { deviceName?: string; deviceId?: string }) =>
  deviceName || deviceId;
