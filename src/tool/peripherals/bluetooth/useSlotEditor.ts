/*
 * Holds the form for one sensor slot and keeps it in step with the recorder. The form starts with
 * the values in the route's query and is refilled as the link and info replies arrive. A save
 * names the slot by the type that the recorder knows, and a success replaces that type with the
 * one just sent.
 */
import { showFailToast, showToast } from "vant";
import { ref } from "vue";
import { useRoute } from "vue-router";
import { setting } from "../../kit/command.ts";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { t } from "../../texts.ts";
import { type BleSlot, BleUtils, type BleVendorMap } from "./bleUtils.ts";
import { slotQueries, withInfo } from "./slots.ts";

const getRouteData = ({ enable, type, mac, data, vendor = "" }: Omit<BleSlot, "status">) => ({
  checked: Number(enable) !== 0,
  mac,
  blueType: type,
  /** The type that the slot has in the recorder: a setting names the slot by it. */
  originBlueType: type,
  blueVendor: vendor,
  blueDataList: data,
});

/** The form of the slot that the list handed over, and its talk with the recorder. */
export function useSlotEditor() {
  const { query } = useRoute();
  const handed = (key: string) => String(query[key] ?? "");
  const position = Number(handed("index"));
  let typesInUse = handed("originTypeStr").split(",");

  const handedSlot = {
    enable: handed("enable"),
    type: handed("type"),
    mac: handed("mac"),
    data: [query.data].flat().filter(Boolean).map(String),
    vendor: handed("vendor"),
  };
  const form = ref(handedSlot.type ? getRouteData(handedSlot) : undefined);
  const vendors = ref<BleVendorMap>({});
  let links: BleSlot[] = [];
  let infos: BleSlot[] = [];
  let sentType = "";

  /** The two replies come in any order. */
  function fill() {
    // Until the links are there no slot is found, and the form keeps its values.
    const slot = withInfo(links, infos)[position];
    if (slot) form.value = getRouteData(slot);
  }

  const page = useDevicePage({
    queries() {
      // Both lists are emptied, so that new links aren't joined with the info records of an
      // earlier query.
      links = [];
      infos = [];
      return slotQueries();
    },
    quietSearch: true,
    optional: ["$BLUETOOTHSUPPORTTYPE"],
    shown: ["$BLUETOOTHSUPPORTTYPE"],
    replies: {
      $BLUETOOTHSUPPORTTYPE: (_, text) => {
        vendors.value = BleUtils.getSupportTypeList(text);
      },
      $BLUETOOTHLINK: (_, text) => {
        links = BleUtils.getBlueLink(text);
        typesInUse = links.map(({ type }) => type);
        fill();
      },
      $BLUETOOTHINFO: (_, text) => {
        infos = BleUtils.getBlueInfo(text);
        fill();
      },
    },
    draft: () => form.value && [form.value.checked, form.value.mac, form.value.blueType],
    save() {
      if (!form.value) return null;
      const { checked, blueType, originBlueType, blueVendor } = form.value;
      const mac = form.value.mac.trim();
      if (!BleUtils.isValidMAC(mac)) {
        showToast(t("bluetooth.blueError"));
        return [];
      }
      // The type is kept as it was sent, because the form may change before the reply comes.
      sentType = blueType;
      return setting("$BLUETOOTHLINK", [checked, blueType, originBlueType, mac, blueVendor]);
    },
    saved() {
      if (form.value) form.value.originBlueType = sentType;
    },
  });

  /** Each type but "None" belongs to one slot only. */
  function acceptsType([type]: string[]) {
    const isOwn = type === "0" || type === form.value?.originBlueType;
    // With the types 1,0,-1,-1,-1 and position 3, type 1 is refused because slot 0 has it, while 2
    // is free.
    const isFree = isOwn || !typesInUse.some((used, slot) => used === type && slot !== position);
    if (!isFree) showFailToast(t("bluetooth.blueUsed"));
    return isFree;
  }

  return { page, form, vendors, acceptsType };
}
