import { FAULTS } from "../../protocol/platform/errorMessage.ts";
import { LOST } from "../../protocol/recorder/ledger.ts";
import { isOnWifi } from "../startQuery.ts";
import { t } from "../texts.ts";

/** The platform's numbers for refused questions, and those for failed settings, tell the same in two ways. */
const reasons: [text: Parameters<typeof t>[0], ...codes: number[]][] = [
  ["errMsg.offline", 999, 10546],
  ["errMsg.unknown", 1013, 10545],
  ["errMsg.noRight", 30, 1009, 1010, 10057],
  ["errMsg.loggedOut", 401, 671, 672, 673, 1003, 1005, 1006, 1008, 10002, 10403],
  ["errMsg.1004", 1004],
  ["errMsg.updating", 1000],
  ["errMsg.lowPower", 1001],
  ["errMsg.fault", ...FAULTS],
  ["common.notSupport", 3, 1012, 10547],
];

/** Why the platform has refused something, where its code says so, or that nobody knows whether it was taken. */
export function refusalText(code = 0): string | undefined {
  if (code === LOST) return t(isOnWifi() ? "newWifiRealPlay.hotspotDisconnected" : "errMsg.cut");
  const [text] = reasons.find(([, ...codes]) => codes.includes(code)) ?? [];
  return text && t(text);
}
