import { onScopeDispose, ref } from "vue";
import { DeviceListGroupType } from "../../protocol/platform/gen/platform_pb.ts";
import { vehicleName } from "../../protocol/platform/lookup.ts";
import { BY_DEVICE_ID, type DeviceTreeNode } from "../../protocol/platform/tree.ts";
import type { LevelAction } from "../../ui/tree/LevelBar.vue";
import { pictureKeyOf } from "../../ui/tree/pictures.ts";
import { useLevelRows } from "../../ui/tree/useLevelRows.ts";
import { groupLabel, isSameNode, isVehicle, useTreeLevel } from "../../ui/tree/useTreeLevel.ts";
import { errorMsg } from "../kit/errorTexts.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getRootNode } from "../platform/rootNode.ts";
import { getCarTree, getTreeInfo } from "../platform/services.ts";
import { plainKeys } from "../storage/storage.ts";
import { t } from "../texts.ts";

/** How many rows are listed at a time, and how many ms the mask gives them. */
const LIMIT = 500;
const TREE_LOADING_TIME = 2000;

const STATES = {
  caronline: "car.treeStatus1",
  digongh: "car.treeStatus3",
  alarm: "car.treeStatus4",
  not_loc: "car.treeStatus5",
} as const;

/** A node with its row's text, and in `isOnline` the key of its picture. */
export function toRow(node: DeviceTreeNode) {
  const isOnline = pictureKeyOf(node);
  if (!isVehicle(node)) return { ...node, isOnline, newName: groupLabel(node) };
  const online = STATES[isOnline as keyof typeof STATES];
  const state = online
    ? `${t(online)} ${t(node.DeviceAccState === 1 ? "car.acc1" : "car.acc2")}`
    : t("car.treeStatus2");
  return { ...node, isOnline, newName: `${vehicleName(node)} [${state}]` };
}
export type Row = ReturnType<typeof toRow>;

interface Options {
  /** Where the visited nodes are stored, and those to begin with. */
  key: "allTreeNode" | "deviceNode" | "companyNode";
  visited?: DeviceTreeNode[];
  groupsOnly?: boolean;
  onLoaded?(nodes: DeviceTreeNode[]): void;
}

/** A level of the platform's tree, loaded under the mask. */
export function useLevel({ key, visited = [], groupsOnly, onLoaded }: Options) {
  const car = useCarStore();
  const hasRoot = () => car.rootTreeNode.id !== undefined;
  /** Why the platform gave no nodes. */
  const fault = ref("");
  const tellFault = (errCode: number) => {
    fault.value = errorMsg(errCode);
  };
  let closeMask = () => {};
  onScopeDispose(() => closeMask());

  const level = useTreeLevel({
    groupsOnly,
    limit: LIMIT,
    root: () => ({ ...car.rootTreeNode }) as DeviceTreeNode,
    visited: () => visited,
    visit(node) {
      if (node.id === undefined) return;
      car.SET_TREE_INFO(node);
      if (visited.some((known) => isSameNode(known, node))) return;
      visited.push(node);
      plainKeys.set(key, visited);
    },
    async children(request) {
      fault.value = "";
      if (request.treeNodeArray[0]?.id !== undefined) return (await getCarTree(request, tellFault)) || [];
      // The root was lost on its way at the login. Its level opens when it comes.
      await getRootNode(tellFault);
      return [];
    },
    onLoading() {
      closeMask = openMask();
    },
    onLoaded(nodes) {
      onLoaded?.(nodes);
      if (nodes.length > LIMIT) closeMask = openMask({ timeout: TREE_LOADING_TIME, timedOut: "" });
      else closeMask();
      if (groupsOnly && nodes.length === 0 && hasRoot()) tell(fault.value || t("driver.msg1"));
    },
    onTop: () => tell(t("car.currentLevel")),
  });

  return {
    ...level,
    ...useLevelRows(level, toRow),
    fault,

    /** Opens the level that holds the chosen vehicle. */
    async searchTreeData() {
      const { deviceId } = car.deviceData;
      if (!deviceId) return;
      fault.value = "";
      const request = getTreeInfo({ searchType: BY_DEVICE_ID, searchText: deviceId });
      const way = request.then(({ treeNodeArray = [], errCode }) => {
        if (errCode) tellFault(errCode);
        return treeNodeArray.map((node) => ({ ...node, groupType: node.groupType ?? DeviceListGroupType.GroupComp }));
      });
      await level.locate(deviceId, way as Promise<object[]> as Promise<DeviceTreeNode[]>);
    },

    loadMoreData() {
      const close = openMask({ title: "", timedOut: "" });
      closeMask = close;
      setTimeout(() => {
        close();
        level.more();
      }, TREE_LOADING_TIME);
    },

    /** The buttons above the list. `otherwise` is the refresh while no level is open. */
    actions: (stem: string, reset: Partial<LevelAction> = {}, otherwise?: () => unknown): LevelAction[] => [
      {
        ...reset,
        icon: "replay",
        label: t("car.reset"),
        isTurning: level.isRefreshing.value,
        run: () => level.refresh(otherwise),
      },
      { icon: "revoke", label: t("car.lastLevel"), id: `${stem}-btn-lastLevel`, run: level.up },
      { icon: "wap-nav", label: t("car.rootLevel"), id: `${stem}-btn-rootLevel`, run: level.root },
    ],
  };
}
export type Level = ReturnType<typeof useLevel>;
