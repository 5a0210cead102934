import type { Queries } from "../../kit/useDevicePage.ts";
import { list, t } from "../../texts.ts";
import type { BleSlot, BleVendorMap } from "./bleUtils.ts";

/** The links come before the info records, which are matched to them. */
export const slotQueries = (): Queries => [
  ["$BLUETOOTHSUPPORTTYPE", 0],
  ["$BLUETOOTHTYPE", 300],
  ["$BLUETOOTHLINK", 600],
  ["$BLUETOOTHINFO", 900],
];

export const emptySlot: BleSlot = { enable: "", type: "-1", mac: "", status: "", data: "" };

/**
 * The slots with the info records that the recorder has of them. The type alone decides only where no address does:
 * a slot must not show, and save, the address of another one. A record has no vendor of its own.
 */
export function withInfo(slots: readonly BleSlot[], infos: readonly BleSlot[]): BleSlot[] {
  const isOf = (slot: BleSlot) => (info: BleSlot) => info.type === slot.type && info.mac === slot.mac;
  const unclaimed = infos.filter((info) => !slots.some((slot) => isOf(slot)(info)));
  return slots.map((slot) => {
    const info = infos.find(isOf(slot)) ?? unclaimed.find(({ type }) => type === slot.type);
    return info ? { ...info, vendor: slot.vendor } : slot;
  });
}

export const vendorName = (vendors: BleVendorMap, type: string, vendor = "") =>
  vendor && (vendors[type]?.[vendor] ?? t("bluetooth.unknownVendor"));

const units: Record<number, [namePosition: number, unit: string]> = {
  1: [0, "L"],
  2: [2, "°C"],
  3: [1, "%"],
  4: [3, "%"],
};

/** A reading of an unknown kind stands under its code. */
export const readings = (data: BleSlot["data"]) =>
  (data || []).map((entry) => {
    const [code = "", value = ""] = entry.split("^");
    const [position = -1, unit = ""] = units[Number(code)] ?? [];
    return { label: list("bluetooth.unitList")[position] ?? code, value: `${value} ${unit}`.trim() };
  });
