import { computed, ref, watch, watchPostEffect } from "vue";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import type { useTreeLevel } from "./useTreeLevel.ts";

/** More rows than a screen holds, and the ms in which they are painted. */
const LOT = 40;
const PAUSE = 30;

/**
 * A level's rows, handed out lot by lot: it may have thousands, and so its first ones show at once and the page never
 * stands still.
 */
export function useLevelRows<Row>(
  level: Pick<ReturnType<typeof useTreeLevel>, "rows" | "current">,
  toRow: (node: DeviceTreeNode) => Row,
) {
  const all = computed(() => level.rows.value.map(toRow));
  const count = ref(LOT);
  /** The node whose children are listed. A refresh keeps it, and with it the place to which the user has scrolled. */
  const listedId = ref<number>();

  watch(all, () => {
    const id = level.current.value?.id;
    if (id !== listedId.value) count.value = LOT;
    listedId.value = id;
  });
  watchPostEffect((onCleanup) => {
    if (count.value >= all.value.length) return;
    const timer = setTimeout(() => (count.value += LOT), PAUSE);
    onCleanup(() => clearTimeout(timer));
  });

  return { rows: computed(() => all.value.slice(0, count.value)), listedId };
}
