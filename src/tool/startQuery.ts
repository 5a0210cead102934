import { startAddress } from "../ui/phone.ts";

const keys = [
  "hash",
  "la",
  "param",
  "appType",
  "TimeZone",
  "topHeight",
  "version",
  "versionType",
  "launchVersion",
  "themeColor",
  "haptic",
  "funcList",
  "functionListStr",
  "runStatusList",
  "url",
  "videoUrl",
  "useMode",
  "deviceId",
  "deviceName",
  "nChnList",
  "sessionId",
  "userData",
  "username",
  "password",
  "loginType",
  "icInfo",
  "wifiName",
  "type",
  "model",
  "env",
] as const;

export type StartKey = (typeof keys)[number];
/** What the shell hands over, each value as it stands in the address; an absent key has none. */
export type StartQuery = { [Key in StartKey]?: string };

/**
 * The shell writes most values unencoded, and `param` and `themeColor` hold "#", so the query goes on through the
 * fragment. In an address without any query every key reads as empty.
 */
export function parseStartQuery(address: string): StartQuery {
  const query = address.split("?")[1];
  return Object.fromEntries(
    query === undefined ? keys.map((key) => [key, ""]) : query.split("&").map((piece) => piece.split("=", 2)),
  );
}

/** The query of this page load; the address never changes after it. */
export const startQuery = parseStartQuery(startAddress());

export const getQueryString = (key: StartKey) => startQuery[key];

/** The recorder is reached over its own Wi-Fi, not through a platform. */
export const isOnWifi = () => getQueryString("appType") === "1";

/** The height of the phone's status bar over the page, in px. */
export const statusBarHeight = () => Number(getQueryString("topHeight")) || 0;

/**
 * The older way to read a key, of any letter case and behind an "&": it decodes what it finds, and takes `pass` as
 * Base64.
 */
export function getQueryString2(key: string, address = startAddress()): string | undefined {
  const value = new RegExp(`&${key}=([^&]*)`, "i").exec(address.slice(1))?.[1];
  if (value === undefined) return undefined;
  return decodeURI(key === "pass" ? decodeURIComponent(atob(value)) : value);
}
