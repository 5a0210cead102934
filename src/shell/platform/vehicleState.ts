import type { Vehicle } from "./carStore.ts";

const STATE_KEYS = [
  "DeviceInAlarm",
  "deviceInAlarm",
  "DeviceLowPower",
  "deviceLowPower",
  "deviceIsLocated",
  "deviceState",
  "deviceAccState",
  "DeviceAccState",
] as const;

/** The routes that don't need the recorder awake. */
const LOW_POWER_ROUTES = ["rtl", "trackPlay", "TextSend"];

const inAlarm = (vehicle: Partial<Vehicle>) => vehicle.DeviceInAlarm === 1 || vehicle.deviceInAlarm === 1;
const inLowPower = (vehicle: Partial<Vehicle>) => vehicle.DeviceLowPower === 1 || vehicle.deviceLowPower === 1;

/** The state fields that the record has. No application imports this. */
export function filterKeys(vehicle: Partial<Vehicle>): Partial<Vehicle> {
  return Object.fromEntries(STATE_KEYS.filter((key) => key in vehicle).map((key) => [key, vehicle[key]]));
}

export function getCarColor(vehicle: Partial<Vehicle>): "grey" | "red" | "blue" | "green" | "purple" {
  if (!vehicle.deviceState) return "grey";
  if (inAlarm(vehicle)) return "red";
  if (inLowPower(vehicle)) return "blue";
  return vehicle.deviceIsLocated ? "green" : "purple";
}

/** Whether the recorder is awake: an alarm wakes it from low power. */
export function getCarToUse(vehicle: Partial<Vehicle>): boolean {
  return Boolean(vehicle.deviceState) && (inAlarm(vehicle) || !inLowPower(vehicle));
}

/** Whether the recorder must be woken before this menu entry can open. */
export function isLowPower(vehicle: Partial<Vehicle>, entry: { path: string }): boolean {
  if (!inLowPower(vehicle) || LOW_POWER_ROUTES.includes(entry.path.split("@")[0] ?? "")) return false;
  console.warn("The vehicle is in low power");
  return true;
}
