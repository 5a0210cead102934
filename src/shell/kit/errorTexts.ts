import { isRefused } from "../../protocol/platform/errorMessage.ts";
import { PrintLog } from "../storage/printLog.ts";
import { type ShellText, t } from "../texts.ts";

/** The errors of a request without an answer: none in time, a broken connection, no such server. */
export const UNANSWERED = [996, 998, 999];
/** 998 stands for any answer that can't be read; its status may be a refusal. */
export const hasNoAnswer = ({ errCode = 0, requestCmdId = 0 }) =>
  UNANSWERED.includes(errCode) && !isRefused(requestCmdId);

const keys: Record<number, ShellText> = {
  400: "errMsg.code400",
  401: "errMsg.code401",
  500: "errMsg.code500",
  671: "permission.671",
  672: "permission.672",
  673: "permission.673",
  996: "errMsg.timeout",
  997: "errMsg.code997",
  998: "errMsg.err4",
  999: "errMsg.err3",
  1003: "errMsg.code1003",
  1004: "errMsg.code1004",
  1005: "errMsg.code1005",
  1006: "errMsg.code1006",
  1007: "errMsg.code1007",
  1008: "errMsg.code1008",
  1009: "errMsg.code1009",
  1010: "errMsg.code1010",
  1011: "errMsg.code1011",
  1012: "errMsg.code1012",
  1013: "errMsg.code1013",
  1014: "errMsg.code1014",
  1300: "errMsg.code1300",
  1301: "errMsg.code1301",
  1302: "errMsg.code1302",
  10000: "errMsg.code10000",
};

/** What a failure code of the platform or of its transport means. */
export function errorMsg(code?: number): string {
  PrintLog.warn("errorMsg", code);
  return t(keys[code ?? 400] ?? "errMsg.code400");
}

/** The short form: what to check after a failed connection. -1 names everything. No application imports this. */
export function getErrMsg(code: number): string {
  PrintLog.warn("getErrMsg", code);
  const causes: Record<number, ShellText> = { 999: "errMsg.err3", 998: "errMsg.err4", 10000: "errMsg.err1" };
  const line = (cause: number) => t("punctuation.heading", { text: t(causes[cause] as ShellText) });
  if (code === -1) return [999, 998, 10000].map(line).join("\n");
  return t(causes[code] ?? "errMsg.err2");
}
