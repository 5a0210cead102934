import { computed, onBeforeUnmount, ref, watch } from "vue";
import { vehicleName } from "../../protocol/platform/lookup.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { pictureKeyOf } from "../../ui/tree/pictures.ts";
import { groupLabel, isSameNode, isVehicle, useTreeLevel } from "../../ui/tree/useTreeLevel.ts";
import { postToApp } from "../host/bridge.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { closeToast, showLoading, toast } from "../kit/toasts.ts";
import { carApi } from "../platform/carApi.ts";
import { loginEnded } from "../platform/session.ts";
import { errorText, t } from "../texts/catalogue.ts";

/** A level of the platform's tree. The shell keeps the nodes that have been opened. */
export function useLevel({ groupsOnly = false } = {}) {
  const user = useOnlineUserStore();
  const car = useOnlineCarStore();
  onBeforeUnmount(() => closeToast());
  /** Why the platform gave no nodes. */
  let fault: string | undefined;

  const level = useTreeLevel({
    groupsOnly,
    root: () => ({ ...user.rootNode }) as DeviceTreeNode,
    visited: () => user.allTreeNode,
    visit(node) {
      if (!groupsOnly) car.treeInfo[node.id] = node;
      if (user.allTreeNode.some((known) => isSameNode(known, node))) return;
      user.allTreeNode.push(node);
      postToApp(70008, { arr: JSON.stringify(user.allTreeNode) });
    },
    async children(request) {
      const reply = await carApi.getCarTree(request);
      const isLevel = Array.isArray(reply);
      fault = !isLevel && reply && reply.errCode ? errorText(reply.errCode) : undefined;
      return isLevel ? reply : [];
    },
    onLoading: () => showLoading(t("car.loading")),
    onLoaded(nodes) {
      const message = fault ?? (groupsOnly && nodes.length === 0 && t("car.noFleet"));
      if (message) toast(message);
      else closeToast();
    },
    onTop: () => toast(t("car.currentLevel")),
  });
  // Among groups, a node counts as opened only when it has some below it.
  watch(level.current, (node) => node && Object.assign(car.treeInfo, { [node.id]: node }));
  /** The first level is asked for once the login has ended, for which nobody waits for ever. */
  const isLoggingIn = ref(true);
  loginEnded().then(() => {
    isLoggingIn.value = false;
  });
  return { ...level, isLoading: computed(() => isLoggingIn.value || level.isLoading.value) };
}

/** A node with its row's text, and in `isOnline` the key of its picture. */
export function toRow(node: DeviceTreeNode) {
  const isOnline = pictureKeyOf(node);
  if (!isVehicle(node)) return { ...node, isOnline, newName: groupLabel(node) };
  const ignition = ` [${t(node.DeviceAccState === 1 ? "car.acc[0]" : "car.acc[1]")}]`;
  return {
    ...node,
    isOnline,
    newName: vehicleName(node) + (isOnline === "caroffline" ? "" : ignition),
    carStarShow: true,
  };
}
