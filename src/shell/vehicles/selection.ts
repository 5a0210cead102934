import type { SelectionEntry } from "../edition/appStore.ts";

type Node = { id: number; parentId?: number };

/** What has been ticked in the tree, and the vehicles that were unticked out of it. */
export interface Selection {
  entries: SelectionEntry[];
  excluded: string[];
}

/** The device ids of the chosen vehicles, each once. */
export function chosenDevices(entries: SelectionEntry[], excluded: string[]): string[] {
  const chosen = new Set(entries.flatMap(({ list }) => list));
  for (const deviceId of excluded) chosen.delete(deviceId);
  return [...chosen];
}

const copyById = (entries: SelectionEntry[]) => new Map(entries.map((entry) => [entry.id, { ...entry }]));

/**
 * The nodes of a level are ticked when their parent is. Under an unticked parent they get entries too: else the first
 * one to be ticked would pass for all of them.
 */
export function inherit(entries: SelectionEntry[], level: Node[]): SelectionEntry[] {
  const byId = copyById(entries);
  for (const { id, parentId = 0 } of level) {
    const parent = byId.get(parentId);
    const own = byId.get(id) ?? { id, parentId, list: [], checked: false };
    if (parent) byId.set(id, { ...own, checked: own.checked || parent.checked });
  }
  return [...byId.values()];
}

/** Ticks or unticks a node, under which the vehicles of `list` stand. */
export function toggle(before: Selection, { id, parentId = 0 }: Node, checked: boolean, list: string[]): Selection {
  const byId = copyById(before.entries).set(id, { id, parentId, checked, list });
  const entries = [...byId.values()];
  const childrenOf = (parent: number) => entries.filter((entry) => entry.parentId === parent);

  const parent = byId.get(parentId);
  if (parent) parent.checked = childrenOf(parentId).every((entry) => entry.checked);
  if (checked) {
    const ticked = new Set(list);
    return { entries, excluded: before.excluded.filter((deviceId) => !ticked.has(deviceId)) };
  }

  // A set goes on with what is added to it, and ends even if the platform's tree runs in a circle.
  const ancestors = new Set([parent]);
  for (const ancestor of ancestors) if (ancestor) ancestors.add(byId.get(ancestor.parentId));
  for (const entry of [...childrenOf(id), ...ancestors]) if (entry) entry.checked = false;
  return { entries, excluded: [...new Set([...before.excluded, ...list])] };
}
