/*
 * Asks a server which application packages it holds and decides whether one of them is newer than
 * the running application. The request yields one list per system; the list for this phone's
 * system has its names reduced to version numbers, and the greatest is compared with the current
 * version. Failures on the way are logged and count as "no update", so a caller of `findUpdate`
 * needs no error handling. Opening the chosen package is a separate step that the caller starts.
 */
import { type Failure, phone } from "../../../phone/phone.ts";
import { LAUNCH_VERSION } from "../../edition/constants.ts";
import { launchVersion } from "../../edition/edition.ts";
import { settings } from "../../edition/settings.ts";
import { PrintLog } from "../../storage/printLog.ts";
import { compareVersion, extractVersion, filterMaxVersionIndex } from "./version.ts";

export interface AppPackage {
  version: string;
  /** Where the package lies. */
  download?: string;
}
type Versions = { android?: AppPackage[]; ios?: AppPackage[] };

export async function fetchVersionInfo(ip: string, port: string): Promise<Versions> {
  const url = `http://${ip}:${port}/GetIOSANDAndroidVersion`;
  // A failed request rejects with a `Failure`; wrapping it gives callers an `Error` whose message
  // holds the reason.
  const reply = await phone.network.request({ url, timeout: 10_000, reply: "json" }).done.catch((failure: Failure) => {
    throw new Error(`接口请求失败：${failure.errMsg}`);
  });
  if (reply.statusCode !== 200) throw new Error("接口返回格式异常");
  // The cast checks nothing: a body of `null` gets through and fails only when a list is looked up
  // in it.
  return reply.data as Versions;
}

export const filterDeviceListByOS = (versions: Versions, key: keyof Versions): AppPackage[] => versions[key] ?? [];

/** The packages that the server has for this phone, when the newest is newer than the application; else null. */
export async function findUpdate(
  server: { ip: string; port: string },
  versionNum: string,
): Promise<{ versionList: AppPackage[]; latestVerData: AppPackage } | null> {
  try {
    const versions = await fetchVersionInfo(server.ip, server.port);
    const key = launchVersion === LAUNCH_VERSION.ANDRIOID ? "android" : "ios";
    const versionList = filterDeviceListByOS(versions, key).map((entry) => ({
      ...entry,
      version: extractVersion(entry.version),
    }));
    // An index of -1 gives `undefined` here, which the next condition turns into "no update".
    const latestVerData = versionList[filterMaxVersionIndex(versionList.map(({ version }) => version))];
    // Only 1 means newer: 1.2.2 against 1.2.1 passes, 1.2.2 against itself doesn't.
    if (latestVerData && compareVersion(latestVerData.version, versionNum) === 1) return { versionList, latestVerData };
    PrintLog.log("当前已是最新版本，无需更新");
  } catch (failure) {
    PrintLog.error("版本检测失败：", failure);
  }
  return null;
}

/** Opens a package's address in the phone's browser, on iOS the application's page in the store. */
export function updateDevice({ download }: AppPackage): void {
  const url = launchVersion === LAUNCH_VERSION.IOS ? settings.storePage : download;
  if (url && /^https?:\/\//i.test(url)) phone.zanthe.openUrlInBrower({ url }, () => {});
}
