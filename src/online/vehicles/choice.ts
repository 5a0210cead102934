import { postToApp } from "../host/bridge.ts";
import { type ChosenVehicle, useOnlineCarStore } from "../host/carStore.ts";
import { useBack, useCaller } from "../kit/navigation.ts";

/** Gives the way to make a vehicle the chosen one, here and in the shell, and to return to the page that asked. */
export function useChoice() {
  const car = useOnlineCarStore();
  const back = useBack();
  const caller = useCaller();
  return (vehicle: ChosenVehicle) => {
    car.deviceId = vehicle.deviceId ?? "";
    car.deviceData = { nodeId: vehicle.id, ...vehicle };
    postToApp(70004, car.deviceData);
    back(caller);
  };
}
