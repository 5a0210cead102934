import { APP_TYPE } from "../edition/constants.ts";
import { getValidPermissions } from "../edition/permits.ts";
import { type MenuEntry, type MenuGroup, router, routerInstall, wifiArray } from "../edition/routes.ts";

export interface MenuState {
  appType: number;
  /** What the recorder reports; empty until it has answered. */
  functionList: readonly string[];
  /** The ids of the functions that the user may use and has switched on, joined by ","; empty until they are known. */
  permitInfo: string;
  permissionSwitch: boolean;
  languageCode: string;
}

/** What the home page and the operations page offer. */
export function menus(state: MenuState): { home: MenuEntry[]; operations: MenuGroup[] } {
  return { home: home(state), operations: operations(state) };
}

function home({ appType, functionList, permitInfo, permissionSwitch, languageCode }: MenuState): MenuEntry[] {
  const wifi = appType === APP_TYPE.WIFI_TARVIK;
  const permits = permitInfo ? permitInfo.split(",") : [];
  const entries = (wifi ? wifiArray : routerInstall).filter((entry) => entry.locale?.includes(languageCode) ?? true);
  const allowed = (ids: readonly string[]) => entries.filter((entry) => ids.includes(entry.funcId));

  if (functionList.length) {
    const filterByPermits = permitInfo && (permissionSwitch || !wifi);
    return allowed(filterByPermits ? getValidPermissions(permits, functionList) : functionList);
  }
  return wifi || !permissionSwitch ? entries : allowed(permits);
}

function operations({ appType, functionList, permitInfo }: MenuState): MenuGroup[] {
  const wifi = appType === APP_TYPE.WIFI_TARVIK;
  const permits = permitInfo ? permitInfo.split(",") : [];

  const offered = ({ funcId }: MenuEntry) => {
    // The online web application, whose page this is, needs the platform.
    if (wifi && funcId === "203") return false;
    // Until the user's permits are known nothing is offered that he may not use.
    if (!functionList.length) return wifi || permits.includes(funcId);
    // At a recorder the permits are its own functions, until the user switches some off.
    return functionList.includes(funcId) && (permits.includes(funcId) || (wifi && !permitInfo));
  };
  return withEntries(router, offered);
}

/** The groups with the entries that pass; a group without any is left out. */
export function withEntries(groups: readonly MenuGroup[], passes: (entry: MenuEntry) => boolean): MenuGroup[] {
  return groups
    .map((group) => ({ ...group, children: group.children.filter(passes) }))
    .filter((group) => group.children.length);
}
