import { computed, markRaw, reactive, ref } from "vue";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { atMost } from "../../ui/atMost.ts";
import { useAppStore } from "../edition/appStore.ts";
import { errorMsg } from "../kit/errorTexts.ts";
import { tell } from "../kit/outcome.ts";
import { getTreeNodeChildData } from "../platform/services.ts";
import { chosenDevices, inherit, toggle } from "./selection.ts";

const TRANSFER_FAILED = 997;
/** As long as a mask would stay, in ms: a lost reply must not keep the user on the page. */
const LONGEST_WAIT = 15_000;

/** The boxes of the tree. The selection lives in the app store, as lists that are replaced whole: they may be long. */
export function useTicks() {
  const app = useAppStore();
  const { carSelectData } = app;
  const ticked = computed(() => new Set(app.treeList.flatMap(({ id, checked }) => (checked ? id : []))));
  /** Boxes that have been tapped and still wait for replies. */
  const waiting = reactive(new Map<number, { checked: boolean; replies: number }>());
  const awaited = ref(0);
  const isChecked = (id: number) => waiting.get(id)?.checked ?? ticked.value.has(id);

  async function checkboxChange(node: DeviceTreeNode) {
    const checked = !isChecked(node.id);
    const box = waiting.get(node.id) ?? reactive({ checked, replies: 0 });
    waiting.set(node.id, Object.assign(box, { checked, replies: box.replies + 1 }));

    const request = getTreeNodeChildData({ treeNode: [node] });
    awaited.value++;
    atMost(LONGEST_WAIT, request).then(() => awaited.value--);
    const { deviceInfoArray, errCode } = await request;
    if (--box.replies === 0) waiting.delete(node.id);
    // The page that asked for the selection has closed and cleared it.
    if (app.carSelectData !== carSelectData) return;
    if (!deviceInfoArray) return tell(errorMsg(errCode || TRANSFER_FAILED));

    const list = deviceInfoArray.map((device) => device.deviceId);
    const after = toggle({ entries: app.treeList, excluded: app.treeDeleteList }, node, box.checked, list);
    app.SET_DEVICE_TREE_LIST(markRaw(after.entries));
    app.DELETE_DEVICE_LIST(markRaw(after.excluded));
  }

  return {
    isChecked,
    isWaiting: computed(() => awaited.value > 0),
    checkboxChange,
    deviceNum: computed(() => chosenDevices(app.treeList, app.treeDeleteList).length),
    onLoaded: (level: DeviceTreeNode[]) => app.SET_DEVICE_TREE_LIST(markRaw(inherit(app.treeList, level))),
  };
}
