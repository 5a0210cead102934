import { ref, watch } from "vue";
import { useCarStore } from "./carStore.ts";

/** How long a look-up may take that ends in a choice. */
export const LONGEST_LOOKUP = 15_000;

let turn = 0;
/** The look-up whose vehicle is awaited; 0 without one. */
const current = ref(0);

/**
 * For a look-up that ends in a choice. The returned function ends it, and tells whether it still counts: not after
 * another look-up, nor once the user has chosen a vehicle himself.
 */
export function beginChoice(): () => boolean {
  const car = useCarStore();
  const { deviceId } = car.deviceData;
  const own = ++turn;
  current.value = own;
  return () => {
    if (own !== current.value) return false;
    dropChoice();
    return car.deviceData.deviceId === deviceId;
  };
}

/** A look-up that still runs changes nothing any more. */
export function dropChoice() {
  current.value = 0;
}

/** Ends with the look-up that is to choose another vehicle; nothing when none runs. */
export function choiceToCome(): Promise<void> | undefined {
  if (!current.value) return;
  return new Promise((resolve) => {
    watch(current, () => resolve(), { once: true });
  });
}
