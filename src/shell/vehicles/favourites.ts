import { shallowRef } from "vue";
import type { DeviceNode } from "../../protocol/platform/lookup.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { pictureKeyOf } from "../../ui/tree/pictures.ts";
import { isSameNode } from "../../ui/tree/useTreeLevel.ts";
import { plainKeys } from "../storage/storage.ts";

/** A vehicle's row as it was marked; `isOnline` names the picture of its state. */
export type Favourite = DeviceTreeNode & { isOnline?: string; carStarShow?: boolean; starShow?: boolean };

/** The stored favourites, in the order of marking. The online application reads and replaces the same list. */
export function useFavourites() {
  const list = shallowRef(plainKeys.list<Favourite>("collectInfo"));
  function store(favourites: Favourite[]) {
    list.value = favourites;
    plainKeys.set("collectInfo", favourites);
  }
  const remove = (index: number) => store(list.value.filter((_, place) => place !== index));

  function clickStar(row: Favourite) {
    const index = list.value.findIndex((favourite) => isSameNode(favourite, row));
    if (index >= 0) remove(index);
    else store([...list.value, { ...row, carStarShow: true, starShow: true }]);
  }

  return { list, store, remove, clickStar };
}

/** The favourite in the state that the platform reports, when it is among these vehicles. */
export function refreshed(favourite: Favourite, vehicles: DeviceNode[]): Favourite {
  const fresh = vehicles.findLast(({ current }) => current?.nodeName === favourite.deviceId);
  if (!fresh) return favourite;
  const now = {
    ...favourite,
    deviceState: fresh.deviceState ?? 0,
    DeviceAccState: fresh.deviceAccState ?? 0,
    DeviceInAlarm: fresh.deviceInAlarm ?? 0,
    DeviceLowPower: fresh.deviceLowPower ?? 0,
    deviceIsLocated: fresh.deviceIsLocated ?? 0,
  };
  return { ...now, isOnline: pictureKeyOf(now) };
}
