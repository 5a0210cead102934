import { DeviceListGroupType } from "../../protocol/platform/gen/platform_pb.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import alarm from "./pictures/alarm.svg";
import company from "./pictures/company.svg";
import flag from "./pictures/flag.svg";
import digongh from "./pictures/low-power.svg";
import caroffline from "./pictures/offline.svg";
import caronline from "./pictures/online.svg";
import not_loc from "./pictures/unlocated.svg";

/** A stored favourite names its picture by a text that holds one of these keys. */
export const carSelectIcons = { caronline, caroffline, not_loc, digongh, alarm, company, flag };
type PictureKey = keyof typeof carSelectIcons;

export function pictureKeyOf(node: Partial<DeviceTreeNode>): PictureKey {
  if (!Number(node.groupType)) return "company";
  if (Number(node.groupType) !== DeviceListGroupType.Device) return "flag";
  if (Number(node.deviceState) !== 1) return "caroffline";
  if (node.DeviceInAlarm === 1) return "alarm";
  if (node.DeviceLowPower === 1) return "digongh";
  return node.deviceIsLocated ? "caronline" : "not_loc";
}

/** The picture whose key a text holds; else the text itself. */
export function getImg(stored: string): string {
  return Object.entries(carSelectIcons).find(([key]) => stored.includes(key))?.[1] ?? stored;
}
