import type { UserRecord } from "../../platform/client.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { permissionSwitch } from "../edition/edition.ts";
import { PrintLog } from "../storage/printLog.ts";
import { servicesFor } from "./connection.ts";
import { grantsOf, type PermitList, permitListOf, readUser } from "./grants.ts";
import type { LoginReply } from "./websocketStore.ts";

/** How long after a question about permits the next one follows, if need be; each later one waits longer. */
const RETRY = 3000;
const LONGEST_RETRY = 48_000;

export const noPermits = () => ({
  /** What the platform's socket answered to the login; its token serves the JSON services. */
  permitReq: {} as LoginReply,
  /** The ids of the functions that are switched on, joined with ","; empty until they are known. */
  permitInfo: "",
  permitList: {} as Partial<PermitList>,
  permitAllInfo: {} as UserRecord,
  /** False until the platform has told them; what stands in for them is asked for again. */
  hasPermits: false,
});
type Permits = ReturnType<typeof noPermits>;
type User = Permits & Parameters<typeof servicesFor>[0] & { appType: number };

const namesUser = ({ userId, companyId }: LoginReply) => Boolean(userId && companyId);

/** Whether the user's record is there or may still come: the platform has none of one whom its socket hasn't named. */
export const mayHaveRecord = ({ permitReq }: Permits) =>
  permissionSwitch && (!permitReq.sessionId || namesUser(permitReq));

/** Whether the platform has yet to tell what its user may do. */
export const arePermitsDue = (permits: Permits) => !permits.permitInfo && mayHaveRecord(permits);

/** Reads what the user may do, which counts as long as it is his session. */
export async function loadPermits(user: User, retryDelay = RETRY): Promise<void> {
  const { permitReq } = user;
  if (!namesUser(permitReq)) return;
  const { userId = 0, companyId = 0 } = permitReq;
  // Nor at a recorder, whose functions are its own.
  const isWanted = () => user.token && permitReq === user.permitReq && user.appType !== APP_TYPE.WIFI_TARVIK;
  const pause = new Promise((resolve) => setTimeout(resolve, retryDelay));
  const { data } = await servicesFor(user).getUserInfo({ userId, companyId });
  if (!isWanted()) return;
  const record = data?.code === 200 ? readUser(data.data ?? {}) : undefined;
  if (!record) PrintLog.warn("getUserInfo", data?.code);
  Object.assign(user, grantsOf(record, user.appType), {
    hasPermits: record !== undefined,
    permitAllInfo: record ?? {},
  });
  // Nothing else is final: without his record the user has no menus, and a fault or a missing right may be mended.
  if (record) return;
  await pause;
  if (isWanted()) await loadPermits(user, Math.min(retryDelay * 2, LONGEST_RETRY));
}

/** The part of the user store that holds the permits. */
export const permitOperations = {
  /** Without a platform the recorder's functions stand in for the permits. */
  setWifiPermission(this: Permits, functionIds: string) {
    this.hasPermits = false;
    this.permitInfo = functionIds;
    this.permitList = permitListOf(functionIds.split(","), "funcId");
  },
  /** They are read again with the next login. */
  forgetPermits(this: Permits) {
    Object.assign(this, noPermits());
  },
  SET_PERMIT_REQ(this: Permits, reply: LoginReply) {
    this.permitReq = reply;
  },
  SET_PERMIT_INFO(this: Permits, functionIds: string) {
    this.permitInfo = functionIds;
  },
  SET_PERMIT_LIST(this: Permits, list: PermitList) {
    this.permitList = list;
  },
  SET_PERMIT_ALL_INFO(this: Permits, user: UserRecord) {
    this.permitAllInfo = user;
  },
};
