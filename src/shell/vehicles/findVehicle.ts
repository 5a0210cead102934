/*
 * Searches the platform for a vehicle and lets bestMatch pick from the answer; a failed search is
 * logged and gives undefined.
 */
import { searchDevicesByCondition } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { bestMatch } from "./match.ts";

/** The vehicle of the platform with this serial number or name. */
export async function findVehicle(condition: { deviceSn: string } | { deviceName: string }) {
  const { userGuid = "", userName = "" } = useUserStore().httpUserInfo;
  // The condition is spread last to replace its own empty field; the others stay empty.
  const all = { deviceSn: "", deviceName: "", company: "", deviceId: "", fleet: "", ...condition };
  try {
    const { deviceInfo } = await searchDevicesByCondition({ httpUser: { userGuid, userName }, ...all });
    return bestMatch(deviceInfo ?? [], all.deviceSn || all.deviceName, all.deviceSn !== "");
  } catch (failure) {
    PrintLog.warn("searchDevicesByCondition", failure);
  }
}
