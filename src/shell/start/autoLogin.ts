import { phone, type Query } from "../../phone/phone.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { loadRootNode, rememberLogin, toastFailure } from "../login/platformLogin.ts";
import { isKnownServer } from "../login/server/servers.ts";
import { isOvertaken } from "../platform/account.ts";
import { applyAppType } from "../platform/appType.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { queryCarList } from "../vehicles/lookup.ts";

const LOGIN_FIELDS = ["username", "password", "ip", "port"];

/** Whether the application was started with a query for the platform. */
export const asksForLogin = (query: Query) => [...LOGIN_FIELDS, "to", "deviceId"].some((field) => query[field]);

const isServerWanted = (server: string) =>
  phone.dialogs.modal({ title: t("me.pompt"), content: t("login.newServer", { server }) });

/** Logs in to the platform as the start query says, and chooses its vehicle. */
export async function submit(query: Query): Promise<boolean> {
  const missing = LOGIN_FIELDS.filter((field) => query[field] === undefined);
  if (missing.length) {
    PrintLog.warn("The start query lacks", missing);
    return false;
  }
  const { username = "", password = "", ip = "", port = "", to, deviceId } = query;
  const login = { username, password, platformType: 1, ip, port };
  // Such a link can come from anywhere, and the next login would offer its server.
  if (!isKnownServer(login) && !(await isServerWanted(`${ip}:${port}`))) return false;
  // The menus that open now belong to the platform, and so does the login page after a failure.
  applyAppType(APP_TYPE.NETWORK_TARVIK);
  phone.pages.reLaunch(to === "0" ? "/pages/home/index" : "/pages/operations/index");

  const record = { ...login, rememberPassword: true, ...(deviceId !== undefined && { deviceId }) };
  const user = useUserStore();
  const result = await user.login({ userInfo: record, serve: record });
  if (isOvertaken(result)) return false;
  if (result === true) {
    loadRootNode();
    await rememberLogin({ ...login, isRemember: true });
  } else {
    toastFailure(result);
  }
  if (deviceId) {
    setTimeout(() => queryCarList(deviceId, { userInfo: user.httpUserInfo, deviceList: [] }, "code"), 200);
  }
  return result === true;
}
