import { type Failure, phone } from "../../phone/phone.ts";
import type { Position } from "../../protocol/host.ts";
import { t } from "../texts.ts";

/** Where the phone is (WGS-84), or why that can't be told. */
export async function readPosition(): Promise<Position> {
  try {
    const { latitude, longitude } = await phone.device.getLocation();
    return { code: 200, latitude, longitude };
  } catch (failure) {
    const { errMsg = "" } = failure as Partial<Failure>;
    if (errMsg.includes("auth deny")) return { code: 201, errMsg: t("host.positionRefused") };
    return { code: 201, errMsg: t(errMsg.includes("timeout") ? "host.positionTimeout" : "host.positionFailed") };
  }
}
