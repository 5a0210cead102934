/*
 * Checks a form for a new vehicle and sends it through `carApi`. `addVehicle` trims the typed
 * texts first, so the checks and the request see the same values, and sends nothing while a fault
 * remains. Every `Outcome` carries a text that can be shown as it is.
 */
import { SetReqType } from "../../protocol/platform/gen/platform_pb.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";
import { carApi } from "../platform/carApi.ts";
import { type OnlineText, t } from "../texts/catalogue.ts";

export interface NewVehicle {
  deviceId: string;
  deviceName: string;
  SN: string;
  maxChn: string;
  fleet: Partial<DeviceTreeNode>;
  expirationTime: string;
  /** 0: the protocol of 2013, 1: that of 2019. */
  protoType: number;
}

export interface Outcome {
  isAdded: boolean;
  /** For the user. */
  text: string;
}

const SHORTEST_SN = 11;

/**
 * Gives the first gap in the order of the checks, or undefined for a complete form. By serial
 * number neither device id nor plate is needed.
 */
function firstFault(form: NewVehicle, isBySn: boolean): OnlineText | undefined {
  if (!isBySn && !form.deviceId) return "carAdd.msg3";
  if (!isBySn && !form.deviceName) return "carAdd.msg4";
  if (isBySn && !form.SN) return "car.inputSn";
  if (isBySn && form.SN.length < SHORTEST_SN) return "car.snExpire";
  if (!form.maxChn) return "carAdd.msg5";
  if (!form.fleet.text) return "carAdd.msg6";
}

/** What is pasted often ends in a blank, with which no recorder would match. */
const trimmed = ({ deviceId, deviceName, SN, ...rest }: NewVehicle): NewVehicle => ({
  ...rest,
  deviceId: deviceId.trim(),
  deviceName: deviceName.trim(),
  SN: SN.trim(),
});

/** Sends the form, if it is complete. */
export async function addVehicle(typed: NewVehicle, isBySn: boolean): Promise<Outcome> {
  const form = trimmed(typed);
  const fault = firstFault(form, isBySn);
  if (fault) return { isAdded: false, text: t(fault) };
  const { deviceId, deviceName, fleet, protoType, expirationTime } = form;
  const parentNode = { nodeId: fleet.id, nodeName: fleet.text, nodeType: fleet.groupType };
  const common = { parentNode, maxChn: Number(form.maxChn), protoType, expirationTime };
  const reply = await (isBySn
    ? carApi.addDeviceBySn({ deviceSn: form.SN, ...common })
    : carApi.deviceCurd({
        setReqType: SetReqType.AddOperator,
        deviceInfo: { id: "", deviceId, deviceName, ...common },
      }));
  // No reply at all counts as unsent. A reply with neither a code nor `isUnsent` means that the
  // request went out unanswered; the vehicle may then have been added, and the user is told so
  // instead of hearing of a failure.
  const { errCode, errDes, isUnsent } = reply || { isUnsent: true };
  if (errCode === 200) return { isAdded: true, text: t("carAdd.msg1") };
  return { isAdded: false, text: errDes || t(errCode || isUnsent ? "carAdd.msg2" : "carAdd.unanswered") };
}
