import { toVehicle } from "../../protocol/platform/lookup.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getDeviceDetail } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { PrintLog } from "../storage/printLog.ts";

/** What the platform knows of a device now; an empty reply when it can't be asked. */
export async function getDeviceList(identifier: string): ReturnType<typeof getDeviceDetail> {
  try {
    return await getDeviceDetail({ httpUser: useUserStore().httpUserInfo, identifier });
  } catch (failure) {
    PrintLog.warn("getDeviceList", failure);
    return {};
  }
}

/** Brings the chosen vehicle's state up to date, once. Gives false when done, which ends a page's refresh sign. */
export async function queryDeviceData(): Promise<false> {
  const car = useCarStore();
  const vehicle = car.deviceData;
  const serialNumber = vehicle.isNowSearchSn ?? "";
  const { deviceNodeList = [] } = await getDeviceList(serialNumber || (vehicle.deviceId ?? ""));
  const node = deviceNodeList.find(({ current }) =>
    // One that a link has chosen comes without its node.
    vehicle.nodeId === undefined ? current?.nodeName === vehicle.deviceId : current?.nodeId === Number(vehicle.nodeId),
  );
  if (!node) PrintLog.warn("The chosen vehicle was not found");
  // The user may have chosen another vehicle meanwhile.
  else if (car.deviceData === vehicle) setCarAndFuncInfo({ ...toVehicle(node), isNowSearchSn: serialNumber });
  return false;
}

export const startHeartBeat = queryDeviceData;
/** The refresh doesn't repeat, so there is nothing to stop. */
export function stopHeartBeat(): void {}
