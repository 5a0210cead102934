/*
 * Advances the shared position by a timer that the watcher starts, and restarts when the speed
 * changes. Positions count from 1, so `total()` is the last record. The position returns to 1 at
 * set-up, on `stop` and when the component goes.
 */
import { onBeforeUnmount, ref, watch } from "vue";
import { useOnlineCarStore } from "../host/carStore.ts";

/** Steps `playPositionIndex` through a track of so many records. */
export function usePlayback(total: () => number) {
  const car = useOnlineCarStore();
  const isPlaying = ref(false);
  /** From 0 to 100. */
  const moveSpeed = ref(50);

  function step() {
    if (car.playPositionIndex >= total()) isPlaying.value = false;
    else car.playPositionIndex++;
  }

  function stop() {
    isPlaying.value = false;
    car.playPositionIndex = 1;
  }

  watch([isPlaying, moveSpeed], (_now, _before, onCleanup) => {
    if (!isPlaying.value) return;
    // From 1000 ms at speed 0 to 500 ms at 50; at 100 the delay is 0.
    const timer = setInterval(step, 1000 - 10 * moveSpeed.value);
    onCleanup(() => clearInterval(timer));
  });
  stop();
  onBeforeUnmount(stop);

  return { isPlaying, moveSpeed, stop };
}
