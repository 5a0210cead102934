import { postAN } from "../host/postAN.ts";
import { getVersion } from "../host/version.ts";

/** Passes on the version that the host names, as the pages compare it; without a readable one nothing is called. */
export function getDeviceVersion(take: (version: string) => void) {
  const version = getVersion(postAN.ANVersion() ?? "");
  if (version) take(version);
}

/** Whether the fields of a "$WEB3VERSION" reply name this firmware, such as 31.01, or a later one. */
export const isFirmwareFrom = (least: number, [version = ""]: string[]) => Number(getVersion(version)) >= least;
