import { DeviceListGroupType } from "./gen/platform_pb.ts";
import type { UserTreeNode } from "./gen/provisional_pb.ts";
import type { Fields } from "./messages.ts";

/** The `searchType` that asks for the way to a vehicle by its device id. */
export const BY_DEVICE_ID = 2;

type TreeNode = Partial<Fields<UserTreeNode>>;

/** A company, fleet or vehicle of the platform's tree, completed for the pages. */
export interface DeviceTreeNode extends TreeNode {
  id: number;
  groupType: DeviceListGroupType;
  nodeKey: number;
  /** The text with a group's counts or a vehicle's states. */
  name: string;
  deviceName?: string;
  hasChildren?: boolean;
  /** Filled when the node is opened. */
  children?: DeviceTreeNode[];
  extra: Pick<TreeNode, "onlineDevicesNum" | "TotalDevicesNum" | "groupType" | "deviceState" | "devMaxChn">;
}

/** Completes the nodes in place. A request with `channel` false wants vehicles without their channels. */
export function getNowCarAllTree(nodes: TreeNode[], request: { channel?: boolean } = {}): DeviceTreeNode[] {
  const tree = nodes as DeviceTreeNode[];
  for (const node of tree) {
    node.groupType ??= DeviceListGroupType.GroupComp;
    node.parentId ??= 0;
    node.text ??= "";
    node.nodeKey = node.id;
    if (node.groupType === DeviceListGroupType.Device) {
      node.hasChildren = request.channel !== false;
      node.children = [];
      node.name = formatDeviceNodeName(node);
      node.deviceName = node.text;
    } else {
      node.TotalDevicesNum ??= 0;
      node.onlineDevicesNum ??= 0;
      if (node.TotalDevicesNum) Object.assign(node, { hasChildren: true, children: [] });
      node.name = `${node.text} [${node.onlineDevicesNum}/${node.TotalDevicesNum}]|${node.groupType}`;
    }
    const { onlineDevicesNum, TotalDevicesNum, groupType, deviceState, devMaxChn } = node;
    node.extra = { onlineDevicesNum, TotalDevicesNum, groupType, deviceState, devMaxChn };
  }
  return tree;
}

/** A vehicle's text with its state, and unless it is offline its ignition, alarm and low-power flags. */
export function formatDeviceNodeName(node: TreeNode): string {
  const { text, deviceState, DeviceAccState = 0, DeviceInAlarm = 0, DeviceLowPower = 0 } = node;
  if (deviceState === 0) return `${text} @0`;
  return `${text} @${[deviceState ?? 0, DeviceAccState, DeviceInAlarm, DeviceLowPower].join("@")}`;
}
