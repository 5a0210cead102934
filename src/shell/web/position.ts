import { type Failure, phone } from "../../phone/phone.ts";
import type { Position } from "../../protocol/host.ts";
import { t } from "../texts.ts";

/** The web application reads these, so they are the same in every language. */
const REFUSED = "位置权限已拒绝，请手动开启";
const TIMEOUT = "获取位置超时，请检查网络";
const FAILED = "获取位置失败";

/** Where the phone is (WGS-84), or why that can't be told. */
export async function readPosition(): Promise<Position> {
  try {
    const { latitude, longitude } = await phone.device.getLocation();
    return { code: 200, latitude, longitude };
  } catch (failure) {
    const { errMsg = "" } = failure as Partial<Failure>;
    if (errMsg.includes("auth deny")) return { code: 201, errMsg: REFUSED };
    return { code: 201, errMsg: errMsg.includes("timeout") ? TIMEOUT : FAILED };
  }
}

/** Why there is no position, for the user. */
export function positionFailure(errMsg: string): string {
  if (errMsg === REFUSED) return t("host.positionRefused");
  return t(errMsg === TIMEOUT ? "host.positionTimeout" : "host.positionFailed");
}
