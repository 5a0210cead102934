import { DeviceListGroupType } from "../../protocol/platform/gen/platform_pb.ts";
import { type Group, groups, isUnder, type Vehicle } from "./fleet.ts";
import type { SampleUser } from "./users.ts";

/** The tree's nodes as a user sees them who sees these vehicles. */
export function treeOf(user: SampleUser, vehicles: Vehicle[]) {
  const groupNode = (group: Group) => {
    const below = vehicles.filter(({ fleet }) => isUnder(fleet, group.id));
    const isTop = group.id === user.group;
    return {
      id: group.id,
      parentId: isTop ? 0 : group.parentId,
      text: group.text,
      // The tree of a user who doesn't see the whole company has a root of its own kind.
      groupType: isTop && group.parentId ? DeviceListGroupType.GroupOrdinaryUser : group.groupType,
      TotalDevicesNum: below.length,
      onlineDevicesNum: below.filter(({ online }) => online).length,
    };
  };
  const vehicleNode = (vehicle: Vehicle) => ({
    id: vehicle.id,
    parentId: vehicle.fleet.id,
    text: vehicle.deviceName,
    groupType: DeviceListGroupType.Device,
    deviceId: vehicle.deviceId,
    devMaxChn: vehicle.channels,
    deviceState: Number(vehicle.online),
    DeviceAccState: Number(vehicle.ignition),
    DeviceInAlarm: Number(vehicle.inAlarm),
    DeviceLowPower: Number(vehicle.lowPower),
    deviceIsLocated: Number(vehicle.located),
  });
  return {
    group: (id: number) => groups.filter((group) => group.id === id && isUnder(group, user.group)).map(groupNode),
    below: (id: number) => [
      ...groups.filter((group) => group.parentId === id && isUnder(group, user.group)).map(groupNode),
      ...vehicles.filter(({ fleet }) => fleet.id === id).map(vehicleNode),
    ],
    /** A group and those above it, from the lowest up. */
    path: (last: Group) =>
      groups
        .filter((group) => isUnder(last, group.id) && isUnder(group, user.group))
        .reverse()
        .map(groupNode),
    vehicleNode,
  };
}
