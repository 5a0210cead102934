import { useCarStore } from "../platform/carStore.ts";

/** How long a look-up may take that ends in a choice. */
export const LONGEST_LOOKUP = 15_000;

let turn = 0;

/**
 * For a look-up that ends in a choice. The returned function tells whether that still counts: not after another look-up
 * of this kind, nor once the user has chosen a vehicle himself.
 */
export function beginChoice(): () => boolean {
  const car = useCarStore();
  const { deviceId } = car.deviceData;
  const own = ++turn;
  return () => own === turn && car.deviceData.deviceId === deviceId;
}
