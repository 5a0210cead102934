import { computed, ref, watchPostEffect } from "vue";

/** More rows than a screen holds, and the ms in which they are painted. */
const LOT = 40;
const PAUSE = 30;

/**
 * The rows of a list, handed out lot by lot: it may have thousands, and so its first ones show at once and the page never
 * stands still.
 */
export function useLots<Row>(all: () => Row[]) {
  const count = ref(LOT);
  watchPostEffect((onCleanup) => {
    if (count.value >= all().length) return;
    const timer = setTimeout(() => (count.value += LOT), PAUSE);
    onCleanup(() => clearTimeout(timer));
  });
  return {
    rows: computed(() => all().slice(0, count.value)),
    /** For another list. */
    restart() {
      count.value = LOT;
    },
  };
}
