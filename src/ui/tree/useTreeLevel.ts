import { computed, ref, shallowRef } from "vue";
import { DeviceListGroupType } from "../../protocol/platform/gen/platform_pb.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { latest } from "../latest.ts";

type Node = DeviceTreeNode;

export interface TreeSource {
  root(): Node;
  /** The nodes met so far; a level's parent is sought among them. */
  visited(): Node[];
  /** Hears of every node that is opened or found. */
  visit(node: Node): void;
  /** The nodes one level below; none after a failure. */
  children(request: ReturnType<typeof levelRequest>): Promise<Node[]>;
  /** A level is asked for. */
  onLoading(): void;
  /** The level that was asked for last has come, with these nodes. */
  onLoaded(nodes: Node[]): void;
  /** Up was asked for at the root. */
  onTop(): void;
  /** Lists companies and fleets only, and stays on its level when a node has none of them. */
  groupsOnly?: boolean;
  /** How many rows are shown at first, and added by `more`; all, without it. */
  limit?: number;
}

/** How long the refresh sign turns after the reply, in ms. */
const AFTERGLOW = 1000;

export const isVehicle = (node: Partial<Node>) => Number(node.groupType) === DeviceListGroupType.Device;
export const isSameNode = (one: Partial<Node>, other?: Partial<Node>) => String(one.id) === String(other?.id);

/** A company's or fleet's name with how many of its vehicles are online. */
export const groupLabel = ({ text = "", onlineDevicesNum = 0, TotalDevicesNum = 0 }: Partial<Node>) =>
  `${text} [${onlineDevicesNum}/${TotalDevicesNum}]`;

const levelRequest = ({ id, text, groupType }: Node) => ({
  treeNodeArray: [{ displayLayer: 1, id, text, groupType: Number(groupType ?? 0) as DeviceListGroupType }],
});

/** The vehicle tree, seen one level at a time. Of two requests the later one counts. */
export function useTreeLevel(source: TreeSource) {
  const { limit = Number.POSITIVE_INFINITY, groupsOnly } = source;
  const current = shallowRef<Node>();
  const title = ref("");
  const nodes = shallowRef<Node[]>([]);
  const shown = ref(limit);
  const isLoading = ref(false);
  const isRefreshing = ref(false);
  const newest = latest();

  /** Undefined when something else has been asked for meanwhile, or the view has gone. */
  async function wait(reply: Promise<Node[]>) {
    isLoading.value = true;
    const list = await newest(reply);
    if (!list) return undefined;
    isLoading.value = false;
    if (isRefreshing.value) setTimeout(() => (isRefreshing.value = false), AFTERGLOW);
    return list;
  }

  /** Puts nodes in the place of a level. */
  function list(rows: Node[], heading = "") {
    nodes.value = rows;
    shown.value = limit;
    title.value = heading;
  }

  /** A vehicle has no level; it is only visited. */
  async function open(node: Node) {
    source.visit(node);
    if (isVehicle(node)) return;
    if (!groupsOnly) {
      // The rows of one level never stand under the name of another.
      if (!isSameNode(node, current.value)) nodes.value = [];
      [current.value, title.value] = [node, node.text ?? ""];
    }
    source.onLoading();
    const children = await wait(source.children(levelRequest(node)));
    if (!children) return;
    const rows = groupsOnly ? children.filter((child) => !isVehicle(child)) : children;
    if (rows.length > 0 || !groupsOnly) {
      current.value = node;
      list(rows, node.text);
    }
    source.onLoaded(rows);
  }

  const root = () => open(source.root());
  /** A parent that isn't known leads to the root. */
  const openParent = (child: Node | undefined, among: Node[]) =>
    open(among.find((node) => isSameNode(node, { id: child?.parentId })) ?? source.root());

  return {
    current,
    title,
    isLoading,
    isRefreshing,
    rows: computed(() => nodes.value.slice(0, shown.value)),
    hasMore: computed(() => nodes.value.length > shown.value),
    open,
    list,
    root,
    more() {
      shown.value += limit;
    },
    up() {
      if (isSameNode(source.root(), current.value)) source.onTop();
      else return openParent(current.value, source.visited());
    },
    /** `otherwise` runs when no level is open. */
    refresh(otherwise?: () => unknown) {
      if (!current.value && !otherwise) return;
      isRefreshing.value = true;
      return current.value ? open(current.value) : otherwise?.();
    },
    /** Opens the level of a vehicle, given the nodes on the way to it. Without any, nothing changes. */
    async locate(deviceId: string, way: Promise<Node[]>) {
      const found = await wait(way);
      if (!found?.length) return;
      for (const node of found) source.visit(node);
      const vehicle = found.find((node) => node.deviceId === deviceId);
      await openParent(vehicle, found);
    },
  };
}
