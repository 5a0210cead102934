import { computed, ref, watch } from "vue";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { useLots } from "./useLots.ts";
import type { useTreeLevel } from "./useTreeLevel.ts";

/** A level's rows, handed out in lots. */
export function useLevelRows<Row>(
  level: Pick<ReturnType<typeof useTreeLevel>, "rows" | "current">,
  toRow: (node: DeviceTreeNode) => Row,
) {
  const all = computed(() => level.rows.value.map(toRow));
  const { rows, restart } = useLots(() => all.value);
  /** The node whose children are listed. A refresh keeps it, and with it the place to which the user has scrolled. */
  const listedId = ref<number>();

  watch(all, () => {
    const id = level.current.value?.id;
    if (id !== listedId.value) restart();
    listedId.value = id;
  });

  return { rows, listedId };
}
