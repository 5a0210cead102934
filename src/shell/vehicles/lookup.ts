import { isSNValid, processDeviceSN } from "../../protocol/platform/serialNumber.ts";
import { errorMsg } from "../kit/errorTexts.ts";
import { openLoading } from "../kit/messages.ts";
import { tell } from "../kit/outcome.ts";
import { useCarStore, type Vehicle } from "../platform/carStore.ts";
import { beginChoice, dropChoice, LONGEST_LOOKUP } from "../platform/choosing.ts";
import { type DeviceNode, getDeviceDetail } from "../platform/services.ts";
import type { SessionUser } from "../platform/userStore.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { t } from "../texts.ts";
import { bestMatch } from "./match.ts";

const TOAST = 3000;

/** One for all lookups: only the latest may report. */
let watchdog: ReturnType<typeof setTimeout> | undefined;

/** Its user has left: what the latest lookup finds is told to nobody. */
export function dropLookup() {
  clearTimeout(watchdog);
  watchdog = undefined;
  openLoading("close");
}

/**
 * Looks vehicles up on the platform. Mode "code" chooses the one that is meant, for example by a scanned code; the
 * other mode lists all of them in the page's `deviceList`.
 */
export async function queryCarList(
  identifier: string,
  page: { userInfo: Partial<SessionUser>; deviceList: Partial<Vehicle>[] },
  mode: "search" | "code" = "search",
  showLoading = false,
): Promise<void> {
  if (showLoading) openLoading("open", LONGEST_LOOKUP / 1000);
  const kind = isSNValid(identifier);
  const key = kind === "new" ? (processDeviceSN(identifier) ?? undefined) : identifier;

  if (mode === "search") dropChoice();
  const isWanted = mode === "code" ? beginChoice() : () => true;
  const refuse = (reason: string) => {
    if (mode === "code") useCarStore().setDeviceData({});
    tell(mode === "code" ? `SN:${identifier}, ${reason}` : reason, "none", TOAST);
  };
  clearTimeout(watchdog);
  const own = setTimeout(() => {
    openLoading("close");
    if (isWanted()) refuse(errorMsg(996));
  }, LONGEST_LOOKUP);
  watchdog = own;

  const request = { httpUser: page.userInfo, identifier: key, ...(kind === "old" && { identifierType: 3 }) };
  const reply = await getDeviceDetail(request).catch((failure: unknown) => console.error("Vehicle lookup", failure));
  if (!reply || watchdog !== own) return; // the watchdog reports a failure; a later lookup has taken over
  clearTimeout(own);
  openLoading("close");

  const vehicles = (reply.deviceNodeList ?? []).map((node) => toVehicle(node, (kind && key) || ""));
  const found = bestMatch(vehicles, identifier);
  if (!isWanted()) return;
  if (mode === "search") page.deviceList = vehicles;
  if (!found) refuse(reply.errCode ? errorMsg(reply.errCode) : t("car.noSearchDevice"));
  else if (mode === "code" && !found.deviceState) refuse(t("car.noDevice"));
  else if (mode === "code") setCarAndFuncInfo(found);
}

/** A vehicle as the platform describes it; states that it leaves out are 0. */
export function toVehicle(node: DeviceNode, serialNumber: string): Partial<Vehicle> {
  return {
    devMaxChn: node.maxChn ?? 0,
    deviceId: node.current?.nodeName ?? "",
    deviceName: node.deviceName ?? "",
    companyName: node.companyName ?? "",
    deviceState: node.deviceState ?? 0,
    deviceInAlarm: node.deviceInAlarm ?? 0,
    deviceAccState: node.deviceAccState ?? 0,
    deviceLowPower: node.deviceLowPower ?? 0,
    deviceIsLocated: node.deviceIsLocated ?? 0,
    nodeId: node.current?.nodeId ?? 0,
    isNowSearchSn: serialNumber,
  };
}
