import { permissionSwitch } from "./edition.ts";
import { commonFuncs, type FuncGroup, type FuncRow, homeFuncs, matanceFuncs } from "./functions.ts";

type Node = FuncRow | FuncGroup;

/** The rows whose permit id (or function id) is listed; a group stays with its listed rows. */
export function filterByPermitIds<T extends Node>(
  tree: readonly T[],
  ids: readonly (number | string)[],
  mode: "permit" | "funcId" = "permit",
): T[] {
  return tree.flatMap((node) => {
    if ("children" in node) {
      const children = filterByPermitIds(node.children, ids, mode);
      return children.length ? [{ ...node, children }] : [];
    }
    const id = mode === "permit" ? node.permitId : node.funcId;
    return id !== undefined && ids.includes(id) ? [node] : [];
  });
}

/** The rows of a tree without its groups. */
export function getOneArr(tree: readonly Node[]): FuncRow[] {
  return tree.flatMap((node) => ("children" in node ? getOneArr(node.children) : [node]));
}

export function getUniformList(): FuncRow[] {
  return getOneArr([...commonFuncs, ...homeFuncs, ...matanceFuncs]);
}

export function getValidPermissions(ids: readonly string[], allowed: readonly string[]): string[] {
  return ids.filter((id) => allowed.includes(id));
}

/** No application imports this. */
export const isSupport = <T>(list: readonly T[], required: readonly T[]) =>
  required.every((item) => list.includes(item));

/** Whether a function of the search bar is shown. Until the permits are loaded, `permitInfo` is empty and the open list decides. */
export function isPermissionAndOption(
  funcId: string,
  permitInfo: string,
  openList: readonly string[],
  withPermits = permissionSwitch,
): boolean {
  return openList.includes(funcId) && (!withPermits || !permitInfo || permitInfo.split(",").includes(funcId));
}

export function updateCheckedByPermit<T extends Node>(
  tree: readonly T[],
  changes: readonly { permitId: number; checked: boolean }[],
): T[] {
  const checked = new Map(changes.map((change) => [change.permitId, change.checked]));
  return switchRows(tree, (permitId) => checked.get(permitId));
}

export function updateCheckedByPermitIds<T extends Node>(tree: readonly T[], permitIds: readonly number[]): T[] {
  return switchRows(tree, (permitId) => permitIds.includes(permitId));
}

function switchRows<T extends Node>(tree: readonly T[], checkedOf: (permitId: number) => boolean | undefined): T[] {
  return tree.map((node) => {
    if ("children" in node) return { ...node, children: switchRows(node.children, checkedOf) };
    const checked = node.permitId === undefined ? undefined : checkedOf(node.permitId);
    return checked === undefined ? node : { ...node, checked };
  });
}
