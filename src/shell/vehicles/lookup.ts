import { lookupOf, toVehicle } from "../../protocol/platform/lookup.ts";
import { isSNValid } from "../../protocol/platform/serialNumber.ts";
import { errorMsg } from "../kit/errorTexts.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useCarStore, type Vehicle } from "../platform/carStore.ts";
import { beginChoice, dropChoice, LONGEST_LOOKUP } from "../platform/choosing.ts";
import { getDeviceDetail } from "../platform/services.ts";
import type { SessionUser } from "../platform/userStore.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { t } from "../texts.ts";
import { bestMatch } from "./match.ts";

const TOAST = 3000;

/** One for all lookups: only the latest may report. */
let watchdog: ReturnType<typeof setTimeout> | undefined;
let closeMask = () => {};

/** Its user has left: what the latest lookup finds is told to nobody. */
export function dropLookup() {
  clearTimeout(watchdog);
  watchdog = undefined;
  closeMask();
}

interface LookupPage {
  userInfo: Partial<SessionUser>;
  deviceList: Partial<Vehicle>[];
  /** Why the last lookup has found nothing. */
  refusal?: string;
}

/**
 * Looks vehicles up on the platform. Mode "code" chooses the one that is meant, for example by a scanned code; the
 * other mode lists all of them in the page's `deviceList`.
 */
export async function queryCarList(
  identifier: string,
  page: LookupPage,
  mode: "search" | "code" = "search",
  showLoading = false,
): Promise<void> {
  if (showLoading) closeMask = openMask({ title: "", timeout: LONGEST_LOOKUP, timedOut: "" });
  if (mode === "search") dropChoice();
  const isWanted = mode === "code" ? beginChoice() : () => true;
  const refuse = (reason: string) => {
    if (mode === "code") useCarStore().setDeviceData({});
    page.refusal = reason;
    tell(mode === "code" ? `SN:${identifier}, ${reason}` : reason, "none", TOAST);
  };
  clearTimeout(watchdog);
  const own = setTimeout(() => {
    closeMask();
    if (isWanted()) refuse(errorMsg(996));
  }, LONGEST_LOOKUP);
  watchdog = own;

  const asked = lookupOf(identifier);
  const reply = await getDeviceDetail({ httpUser: page.userInfo, ...asked }).catch((failure: unknown) =>
    console.error("Vehicle lookup", failure),
  );
  if (!reply || watchdog !== own) return; // the watchdog reports a failure; a later lookup has taken over
  clearTimeout(own);
  closeMask();

  const isNowSearchSn = (isSNValid(identifier) && asked.identifier) || "";
  const vehicles = (reply.deviceNodeList ?? []).map((node) => ({
    ...toVehicle(node),
    isNowSearchSn,
    ...(isNowSearchSn && { sn: identifier }),
  }));
  const found = bestMatch(vehicles, identifier, mode === "code" && isNowSearchSn !== "");
  if (!isWanted()) return;
  if (mode === "search") page.deviceList = vehicles;
  if (!found)
    refuse(reply.errCode ? errorMsg(reply.errCode) : t(vehicles.length ? "car.selectCar" : "car.noSearchDevice"));
  else if (mode === "code" && !found.deviceState) refuse(t("car.noDevice"));
  else if (mode === "code") setCarAndFuncInfo(found);
}
