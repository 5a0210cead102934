import { ref } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { isPicture } from "./useStreams.ts";

/** Nothing tells that a live stream has stopped, and its last picture would pass for a live one. */
const SILENCE = 10_000;

/** Which slots of a live view have pictures that move. */
export function useFlow() {
  const flowing = ref(new Set<number>());
  const ends = new Map<number, () => void>();
  const { later, cancelAll } = useTimers();

  return {
    flowing,
    /** Takes note of a packet. */
    note(slot: number, hex: string, type: number) {
      if (!isPicture(hex, type)) return;
      flowing.value.add(slot);
      ends.get(slot)?.();
      ends.set(
        slot,
        later(SILENCE, () => flowing.value.delete(slot)),
      );
    },
    /** Other streams follow. */
    reset() {
      cancelAll();
      flowing.value.clear();
    },
  };
}
