import { computed, type Ref, ref, watchPostEffect } from "vue";

/** More rows than a screen holds, and the ms in which they are painted. */
const LOT = 40;
const PAUSE = 30;

/** Hands out a long list lot by lot, so that its first rows show at once and the page never stands still. */
export function useLots<Item>(all: Ref<Item[]>) {
  const count = ref(LOT);

  watchPostEffect((onCleanup) => {
    if (count.value >= all.value.length) return;
    const timer = setTimeout(() => (count.value += LOT), PAUSE);
    onCleanup(() => clearTimeout(timer));
  });

  return {
    items: computed(() => all.value.slice(0, count.value)),
    restart() {
      count.value = LOT;
    },
  };
}
