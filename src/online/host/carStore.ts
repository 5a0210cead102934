import { defineStore } from "pinia";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";

/** A vehicle from the tree has its node's fields; one from a search spells its states without a capital. */
export type ChosenVehicle = Partial<DeviceTreeNode> & {
  nodeId?: number | string;
  companyName?: string;
  deviceInAlarm?: number;
  deviceAccState?: number;
  deviceLowPower?: number;
};

export const useOnlineCarStore = defineStore("car", {
  state: () => ({
    deviceId: "",
    /** Replaced whole by each choice; an empty record while no vehicle is chosen. */
    deviceData: {} as ChosenVehicle,
    /** Every node that the platform has listed, by its id. */
    loadAllTree: {} as Record<number, DeviceTreeNode>,
    /** The nodes that have been opened, by their id. */
    treeInfo: {} as Record<number, DeviceTreeNode>,
    /** The track playback's point, counted from 1. */
    playPositionIndex: 1,
    /** What the fleet picker hands to the form for a new vehicle. */
    carFleetNode: {} as Partial<DeviceTreeNode>,
    /** The last search for recorded media. */
    historySearchData: {} as object,
    iosVersion: "0",
  }),
});
