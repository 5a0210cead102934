/*
 * Checks how the state fields of a vehicle's record decide its colour, whether its recorder can be
 * used and which menu entries it may open.
 */
import { expect, test } from "vitest";
import type { Vehicle } from "./carStore.ts";
import { filterKeys, getCarColor, getCarToUse, isLowPower } from "./vehicleState.ts";

// The rows fix the order of the checks: without deviceState even an alarm stays grey, and an alarm
// outranks low power.
test.each<[Partial<Vehicle>, string, boolean]>([
  [{ deviceInAlarm: 1 }, "grey", false],
  [{ deviceState: 1, DeviceInAlarm: 1, deviceLowPower: 1 }, "red", true],
  [{ deviceState: 1, DeviceLowPower: 1, deviceIsLocated: 1 }, "blue", false],
  [{ deviceState: 2, deviceIsLocated: 1 }, "green", true],
  [{ deviceState: 1, deviceIsLocated: 0 }, "purple", true],
])("%j is %s, ready: %s", (vehicle, color, ready) => {
  expect([getCarColor(vehicle), getCarToUse(vehicle)]).toEqual([color, ready]);
});

test("A vehicle in low power opens only what needs no recorder", () => {
  const opens = (path: string) => !isLowPower({ deviceLowPower: 1 }, { path });
  // For the last entry only the part before the first "@" is compared, here TextSend.
  expect(["rtl", "trackPlay", "TextSend@$TXTGET@0@2@文本下发@8@treeDemo_17@2"].every(opens)).toBe(true);
  expect(opens("realVideo")).toBe(false);
  expect(isLowPower({ deviceLowPower: 0 }, { path: "realVideo" })).toBe(false);
  expect(filterKeys({ deviceId: "7", deviceState: 0, DeviceLowPower: 1 })).toEqual({
    deviceState: 0,
    DeviceLowPower: 1,
  });
});
