import { postAN } from "../host/postAN.ts";

/**
 * The recorder's firmware version in the form in which the pages compare it: "$WEB3VERSION,TVK3.1.4" gives "31.04".
 * A text without three numbers gives the empty text, which meets no gate.
 */
export function getVersion(text: string): string {
  const [major, minor, patch] = text.replaceAll("TVK", "").replaceAll("$WEB3VERSION,", "").split(".");
  return patch === undefined ? "" : `${major}${minor}.${patch.length === 1 ? `0${patch}` : patch}`;
}

/** Passes on the version that the host names, as the pages compare it; without a readable one nothing is called. */
export function getDeviceVersion(take: (version: string) => void) {
  const version = getVersion(postAN.ANVersion() ?? "");
  if (version) take(version);
}

/** Whether the fields of a "$WEB3VERSION" reply name this firmware, such as 31.01, or a later one. */
export const isFirmwareFrom = (least: number, [version = ""]: string[]) => Number(getVersion(version)) >= least;

/** Whether they name one that has the commands ending in "V31" and the newer protocols. */
export const hasV31Commands = (fields: string[]) => isFirmwareFrom(31.01, fields);

/** Calibration by JSON (6) or by the older comma-separated commands (5), from the recorder's minor and patch number. */
export const getProtocolVersion = (minor: number, patch: number): 5 | 6 =>
  minor > 1 || (minor === 1 && patch >= 4) ? 6 : 5;

/** The same from the whole "$WEB3VERSION" reply, whose first number doesn't count. */
export function readProtocolVersion(reply: string) {
  const [, minor = "", patch = ""] = reply.split(".");
  return getProtocolVersion(Number.parseInt(minor, 10), Number.parseInt(patch.replace(";", ""), 10));
}
