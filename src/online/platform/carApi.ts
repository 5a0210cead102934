import type { MessageInitShape } from "@bufbuild/protobuf";
import type { services } from "../../protocol/platform/services.ts";
import { getNowCarAllTree } from "../../protocol/platform/tree.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { callService } from "./http.ts";

type Params<Name extends keyof typeof services> = MessageInitShape<(typeof services)[Name]["encode"]>;

export const carApi = {
  /** The nodes on the way to one vehicle. */
  getTreeInfo: (params: Params<"getTreeInfo">) => callService("getTreeInfo", params),

  /** The list of nodes one level below a node; the reply as it came when it holds none. */
  async getCarTree(params: Params<"getCarTree"> & { channel?: boolean }) {
    const reply = await callService("getCarTree", params);
    if (reply === false || !reply.treeNodeArray?.length) return reply;
    const nodes = getNowCarAllTree(reply.treeNodeArray, params);
    Object.assign(useOnlineCarStore().loadAllTree, Object.fromEntries(nodes.map((node) => [node.id, node])));
    return nodes;
  },

  deviceCurd: (params: Params<"deviceCurd">) => callService("deviceCurd", params),
  addDeviceBySn: (params: Params<"addDeviceBySn">) => callService("addDeviceBySn", params),
  getDeviceDetail: (params: Params<"getDeviceDetail">) => callService("getDeviceDetail", params),
};
