import type { UserRecord } from "../../platform/client.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import type { FuncRow } from "../edition/functions.ts";
import { getOneArr, updateCheckedByPermit } from "../edition/permits.ts";
import { tell } from "../kit/outcome.ts";
import { OFF } from "../platform/grants.ts";
import { setUserInfo } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { languageCode, t } from "../texts.ts";

type AppStyle = NonNullable<NonNullable<UserRecord["style"]>["app"]>;

/** The setting groups of the editor. */
export const groups = { map: 0, common: 1, home: 2, operations: 3 } as const;

/** The map that the online web application starts with. */
export function getInitStyle({ style }: UserRecord): string {
  if (style && !style.app) return languageCode() === "zh-Hans" ? "amap" : "google";
  return style?.app?.defaultMap || "amap";
}

/** Without the user's record a map can't be saved. It holds for this login, unless the record may still replace it. */
export function setMap(defaultMap: string) {
  const { hasPermits, mayHaveRecord } = useUserStore();
  if (hasPermits || !mayHaveRecord) setPermitStyle({ defaultMap });
  if (!hasPermits) tell(t("workOrder.notSaved"));
}

/** Switches a function of a menu on or off: at once on this phone, through the platform for the user's every login. */
export function switchFunction(group: number | undefined, row: FuncRow, checked: boolean): void {
  const user = useUserStore();
  const { permitList } = user;
  const switched = (rows: FuncRow[] = []) =>
    rows.map((other) => (other.funcId === row.funcId ? { ...other, checked } : other));

  if (group === groups.common) permitList.commonFuncs = switched(permitList.commonFuncs);
  if (group === groups.home) permitList.homeFuncs = switched(permitList.homeFuncs);
  // The platform grants these by permit, and functions that share one are switched together.
  if (group === groups.operations && row.permitId !== undefined) {
    const change = [{ permitId: row.permitId, checked }];
    permitList.matanceFuncs = updateCheckedByPermit(permitList.matanceFuncs ?? [], change);
  }

  const others = user.permitInfo.split(",").filter((funcId) => funcId && funcId !== row.funcId);
  user.SET_PERMIT_INFO([...others, ...(checked ? [row.funcId] : [])].join(",") || OFF);
  if (useAppStore().window.appType !== APP_TYPE.WIFI_TARVIK) setPermission();
}

function setPermission() {
  const { commonFuncs = [], homeFuncs = [], matanceFuncs = [] } = useUserStore().permitList;
  const rows = getOneArr([...commonFuncs, ...homeFuncs, ...matanceFuncs]);
  setPermitStyle({
    checkedPermit: rows.flatMap(({ permitId, checked }) => (permitId === undefined ? [] : [{ permitId, checked }])),
  });
}

function setPermitStyle(changes: AppStyle) {
  const user = useUserStore();
  const { permitAllInfo, hasPermits } = user;
  const { style } = permitAllInfo;
  const record = { ...permitAllInfo, style: { ...style, app: { ...style?.app, ...changes } } };
  user.SET_PERMIT_ALL_INFO(record);
  // The platform replaces its whole record by this one, which must have been read first.
  if (hasPermits) save(record);
}

/** The save that is under way, with the record that is to follow it. */
let saving: { account: unknown; next?: UserRecord } | undefined;

/** One after the other: each replaces the whole record, so an earlier one that arrives last would undo the later ones. */
async function save(record: UserRecord) {
  const { account } = useUserStore();
  if (saving && saving.account === account) {
    saving.next = record;
    return;
  }
  const own: typeof saving = { account, next: record };
  saving = own;
  while (own.next) {
    const { next } = own;
    own.next = undefined;
    const reply = await setUserInfo(next).catch((failure: unknown) => PrintLog.error("setUserInfo", failure));
    PrintLog.log("setUserInfo", reply?.data?.code);
    if (reply?.data?.code !== 200 && !own.next) tell(t("workOrder.notSaved"));
  }
  if (saving === own) saving = undefined;
}
