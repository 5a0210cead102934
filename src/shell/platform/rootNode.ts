/*
 * Fetches the vehicle tree and stores a copy of its first node; an empty answer or a failure is
 * logged and leaves the store untouched.
 */
import { PrintLog } from "../storage/printLog.ts";
import { useCarStore } from "./carStore.ts";
import { getCarTree } from "./services.ts";

/** Learns the root of the user's vehicle tree. */
export async function getRootNode(tellFault?: (errCode: number) => void): Promise<void> {
  try {
    const [root] = (await getCarTree({}, tellFault)) || [];
    PrintLog.log("根节点 --->", root);
    if (root) useCarStore().SET_ROOT_TREE({ ...root });
  } catch (failure) {
    PrintLog.warn("getRootNode", failure);
  }
}
