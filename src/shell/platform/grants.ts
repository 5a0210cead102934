import type { UserRecord } from "../../platform/client.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { commonFuncs, type FuncGroup, type FuncRow, homeFuncs, matanceFuncs } from "../edition/functions.ts";
import {
  filterByPermitIds,
  getUniformList,
  updateCheckedByPermit,
  updateCheckedByPermitIds,
} from "../edition/permits.ts";

/** The function tables reduced to what the user is granted. */
export interface PermitList {
  commonFuncs: FuncRow[];
  homeFuncs: FuncRow[];
  matanceFuncs: FuncGroup[];
}

/** Stands for a function that is switched off. It also keeps the text of a user without any function from being empty. */
export const OFF = "false";

/** The user's record as the platform gives it; nothing when its lists aren't any. */
export function readUser(user: UserRecord): UserRecord | undefined {
  const lists = [user.permissionIds, user.style?.app?.checkedPermit];
  return lists.every((list) => list == null || Array.isArray(list)) ? user : undefined;
}

/** The functions that the platform grants with a user's record; without one, those that need no permit. */
export function grantsOf(
  user: UserRecord | undefined,
  appType: number,
): { permitInfo: string; permitList: PermitList } {
  if (!user) {
    const free = getUniformList().filter(({ permitId }) => permitId === undefined);
    const ids = free.map(({ funcId }) => funcId);
    return { permitInfo: ids.join(","), permitList: permitListOf(ids, "funcId", appType) };
  }
  const permissionIds = user.permissionIds ?? [];
  const switches = user.style?.app?.checkedPermit ?? [];
  const permitList = permitListOf(permissionIds, "permit", appType);
  const granted = getUniformList().filter(({ permitId }) => permitId !== undefined && permissionIds.includes(permitId));
  if (!switches.length) return { permitInfo: granted.map(({ funcId }) => funcId).join(",") || OFF, permitList };

  const rows = updateCheckedByPermit(granted, switches);
  const switchedOn = rows.flatMap(({ checked, permitId = 0 }) => (checked ? [permitId] : []));
  return {
    permitInfo: rows.map(({ checked, funcId }) => (checked ? funcId : OFF)).join(",") || OFF,
    permitList: {
      commonFuncs: updateCheckedByPermitIds(permitList.commonFuncs, switchedOn),
      homeFuncs: updateCheckedByPermitIds(permitList.homeFuncs, switchedOn),
      matanceFuncs: updateCheckedByPermitIds(permitList.matanceFuncs, switchedOn),
    },
  };
}

/** The rows of the function tables with these ids. */
export function permitListOf(
  ids: readonly (number | string)[],
  mode: "permit" | "funcId",
  appType: number = APP_TYPE.WIFI_TARVIK,
): PermitList {
  // The guided setup and the parameter file need the recorder's own network.
  const home =
    appType === APP_TYPE.WIFI_TARVIK ? homeFuncs : homeFuncs.filter(({ funcId }) => !/^0(9|10)$/.test(funcId));
  return {
    commonFuncs: filterByPermitIds(commonFuncs, ids, mode),
    homeFuncs: filterByPermitIds(home, ids, mode),
    matanceFuncs: filterByPermitIds(matanceFuncs, ids, mode),
  };
}
