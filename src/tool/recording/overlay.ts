import { setting } from "../kit/command.ts";

/** One thing that the recorder can write over its picture. */
export interface OverlayItem {
  id: number;
  isOn: boolean;
}

/** The items that have a name here, by id. */
const allItems = Array.from({ length: 21 }, (_, place) => place + 1);

/** The items on offer, in the order of their ids; one without a state is on. */
export function readOverlay([ids, states]: string[]): OverlayItem[] | undefined {
  if (ids === undefined || states === undefined) return undefined;
  return allItems.flatMap((id) => {
    const place = ids.split("*").indexOf(String(id));
    return place < 0 ? [] : { id, isOn: Number(states.split("#")[place]) !== 0 };
  });
}

export const overlaySetting = (items: OverlayItem[]) =>
  setting("$PREVIEWOSD", [...items.map(({ id, isOn }) => [id, isOn]), ""]);
