/*
 * Looks a scanned code up one second after the call, and then either chooses the vehicle found or
 * empties the stored device. The caller gets nothing back: the outcome shows in the messages and
 * in the stores.
 */
import { hasSerialNumberLength } from "../../protocol/platform/serialNumber.ts";
import { atMost } from "../../ui/atMost.ts";
import { tell } from "../kit/outcome.ts";
import { useCarStore } from "../platform/carStore.ts";
import { beginChoice, LONGEST_LOOKUP } from "../platform/choosing.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { t } from "../texts.ts";
import { findVehicle } from "./findVehicle.ts";

/** Chooses the vehicle whose code the scanner page has read: a serial number by its length, else a name. */
export function chooseScannedVehicle(code: string) {
  const isWanted = beginChoice();
  tell(t("car.openScan"));
  setTimeout(async () => {
    const condition = hasSerialNumberLength(code) ? { deviceSn: code } : { deviceName: code };
    const vehicle = await atMost(LONGEST_LOOKUP, findVehicle(condition));
    // Asked only after the delay and the lookup, since another choice may have begun during
    // either; this one then ends without a message or a change.
    if (!isWanted()) return;
    tell(t(vehicle ? "car.selectedCar" : "car.notScanCar"));
    if (vehicle) setCarAndFuncInfo({ deviceId: vehicle.deviceId, deviceName: vehicle.deviceName });
    else useCarStore().setDeviceData({ deviceId: "", deviceName: "" });
  }, 1000);
}
