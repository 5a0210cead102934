import { type MenuEntry, router, routerInstall, wifiArray } from "./routes.ts";
import { type Title, titled } from "./titles.ts";

/** A function of the menus with the permit under which the platform grants it. */
export interface FuncRow {
  title: string;
  /** Switched on in the permission editor. */
  checked: boolean;
  funcId: string;
  /** Absent where no permit gates the function. */
  permitId?: number;
}
export interface FuncGroup {
  title: string;
  children: FuncRow[];
}

const row = (title: Title, funcId: string, permitId: number): FuncRow =>
  titled(title, { checked: true, funcId, permitId });

/** The search bar and the vehicle pages. */
export const commonFuncs: FuncRow[] = [
  row("permission.30002", "00", 30002),
  row("permission.30003", "01", 30003),
  row("permission.30068", "06", 30068),
  row("permission.30069", "07", 30069),
  row("permission.30070", "08", 30070),
];

/** An entry of a menu, one of them under a name of its own. */
const functionOf = (entry: MenuEntry): FuncRow => ({
  get title() {
    return entry.funcId === "321" ? "PFC" : entry.title;
  },
  checked: true,
  funcId: entry.funcId,
  permitId: entry.permitId,
});

/** The home menus of both ways; "Live view" and "Playback" stand in each. */
export const homeFuncs: FuncRow[] = [
  ...routerInstall,
  ...wifiArray.filter(({ funcId }) => !routerInstall.some((entry) => entry.funcId === funcId)),
].map(functionOf);

/** The permission editor's order of the operations menu. */
const editorOrder: [Title, string][] = [
  ["router.basicSet", "23 36 31 62_1 6 41 42 12 10 13 340 39"],
  ["router.installCalib", "117_2 117_0 117_1 117_3 117_4 117_5 117_6 321 341 343"],
  ["router.setStatus", "22 19 62_2 20"],
  ["router.videSet", "17 1 3"],
  ["router.ioSet", "204 209 45 217 220 206_24 206_23"],
  ["router.iOComSettings", "211 211_49 222 216 214 212 211_50 65 332 334 335"],
  ["router.systemMaintance", "58_1 49 50 58_2 43"],
  ["router.aiSensibility", "311_1 311_2 202 203 311_9"],
  ["MX740", "605 608 609 610 607"],
];
const operations = router.flatMap(({ children }) => children);

/** The operations menu. */
export const matanceFuncs: FuncGroup[] = editorOrder.map(([title, funcIds]) =>
  titled(title, {
    children: funcIds.split(" ").flatMap((id) => operations.filter(({ funcId }) => funcId === id).map(functionOf)),
  }),
);
