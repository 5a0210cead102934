import { defineStore } from "pinia";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { useWebsocketStore } from "./websocketStore.ts";

/** A vehicle of the platform. Vehicles from the tree spell three states with a capital; readers take both forms. */
export interface Vehicle {
  devMaxChn: number;
  deviceId: string;
  deviceName: string;
  companyName: string;
  /** 0 offline */
  deviceState: number;
  deviceInAlarm: number;
  DeviceInAlarm: number;
  deviceAccState: number;
  DeviceAccState: number;
  deviceLowPower: number;
  DeviceLowPower: number;
  deviceIsLocated: number;
  nodeId: number | string;
  /** The serial number that found the vehicle, as the platform searches for it; else empty. */
  isNowSearchSn: string;
  /** The same number as it was typed or scanned. */
  sn: string;
}

export const useCarStore = defineStore("car", {
  state: () => ({
    /** The chosen vehicle; an empty record while none is chosen. */
    deviceData: {} as Partial<Vehicle>,
    /** The IC-card text of the chosen vehicle. */
    icInfo: "",
    /** The company, fleet or user at the top of the vehicle tree. */
    rootTreeNode: {} as Partial<DeviceTreeNode>,
    /** The nodes met so far, by their id. */
    treeInfo: {} as Record<number, DeviceTreeNode>,
  }),
  actions: {
    setDeviceData(vehicle: Partial<Vehicle>) {
      this.deviceData = vehicle;
      useWebsocketStore().SET_DEVICE_ID(vehicle.deviceId ?? "");
      this.icInfo = "";
    },
    SET_IC_INFO(text: string) {
      this.icInfo = text;
    },
    SET_ROOT_TREE(node: Partial<DeviceTreeNode>) {
      this.rootTreeNode = node;
    },
    SET_TREE_INFO(node: DeviceTreeNode) {
      this.treeInfo[node.id] ??= node;
    },
  },
});
