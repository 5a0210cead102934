/** The start queries with which the shell loads its web applications: their keys, and how they are written and read. */

/**
 * What a menu entry opens, as fields joined by "@": 0 the page, 1 its first query, 4 its title, 7 the kind of entry
 * (10001 starts the guided setup); the others are read by single pages. Never escaped. It travels as `param`.
 */
export type RoutePath = string;

// ---- the device tool ----

const offlineKeys = [
  "hash",
  "la",
  "param",
  "TimeZone",
  "topHeight",
  "appType",
  "version",
  "funcList",
  "runStatusList",
  "functionListStr",
  "versionType",
  "launchVersion",
  "themeColor",
  "haptic",
] as const;

const platformKeys = [
  "hash",
  "la",
  "param",
  "version",
  "url",
  "videoUrl",
  "useMode",
  "deviceId",
  "nChnList",
  "sessionId",
  "userData",
  "TimeZone",
  "username",
  "password",
  "deviceName",
  "topHeight",
  "funcList",
  "icInfo",
  "appType",
  "runStatusList",
  "functionListStr",
  "versionType",
  "launchVersion",
  "themeColor",
  "haptic",
  "loginType",
] as const;

type ToolKey = (typeof offlineKeys)[number] | (typeof platformKeys)[number];
export type ToolValues<Keys extends string> = Record<Keys, string | number>;
export type OfflineToolQuery = ToolValues<(typeof offlineKeys)[number]>;
export type PlatformToolQuery = ToolValues<(typeof platformKeys)[number]>;

/** `param` may hold "#", and the colour begins with it. */
const withHash = new Set<ToolKey>(["param", "themeColor"]);

/**
 * The tool splits its start query at "&" and "=" and takes the last of two equal keys, so no value may hold
 * them: names are percent-encoded where they do, all others lose the signs.
 */
function written(key: ToolKey, value: string): string {
  if (key === "password") return encodeURIComponent(value);
  if (key === "username" || key === "deviceName") return /[%&=?#]/.test(value) ? encodeURIComponent(value) : value;
  return value.replace(withHash.has(key) ? /[&=?]/g : /[&=?#]/g, "");
}

const pairs = (keys: readonly ToolKey[], values: Partial<ToolValues<string>>) =>
  `?${keys.map((key) => `${key}=${written(key, String(values[key] ?? ""))}`).join("&")}`;

export const offlineToolQuery = (values: OfflineToolQuery) => pairs(offlineKeys, values);
export const platformToolQuery = (values: PlatformToolQuery) => pairs(platformKeys, values);

/** The tool reads these too, though the shell doesn't write them. */
const otherKeys = ["wifiName", "type", "model", "env"] as const;

export type StartKey = ToolKey | (typeof otherKeys)[number];
/** What the shell hands over, each value as it stands in the address; an absent key has none. */
export type StartQuery = { [Key in StartKey]?: string };

/**
 * The tool's start query. The shell writes most values unencoded, and `param` and `themeColor` hold "#", so the query
 * goes on through the fragment. In an address without any query every key reads as empty.
 */
export function parseStartQuery(address: string): StartQuery {
  const query = address.split("?")[1];
  const keys = [...offlineKeys, ...platformKeys, ...otherKeys];
  return Object.fromEntries(
    query === undefined ? keys.map((key) => [key, ""]) : query.split("&").map((piece) => piece.split("=", 2)),
  );
}

/**
 * The tool's older way to read a key, of any letter case and behind an "&": it decodes what it finds, and takes `pass`
 * as Base64.
 */
export function readAnyCase(address: string, key: string): string | undefined {
  const value = new RegExp(`&${key}=([^&]*)`, "i").exec(address.slice(1))?.[1];
  if (value === undefined) return undefined;
  return decodeURI(key === "pass" ? decodeURIComponent(atob(value)) : value);
}

// ---- the online application ----

const onlineKeys = [
  "hash",
  "la",
  "haptic",
  "param",
  "version",
  "videoUrl",
  "useMode",
  "deviceId",
  "nChnList",
  "sessionId",
  "userData",
  "topHeight",
  "themeColor",
  "iosVersion",
  "versionType",
] as const;

export type OnlineQuery = ToolValues<(typeof onlineKeys)[number]>;

/** The online application decodes its values. */
export const onlineAppQuery = (values: OnlineQuery) =>
  `?${onlineKeys.map((key) => `${key}=${encodeURIComponent(values[key])}`).join("&")}`;

/** The online application's start query while the phone is on a recorder's Wi-Fi. */
export const wifiOnlineAppQuery = (values: ToolValues<"hash" | "la" | "param" | "TimeZone" | "haptic">) =>
  `?hash=${values.hash}&la=${values.la}&param=${values.param}&TimeZone=${values.TimeZone}&haptic=${values.haptic}`;

/** A value of the online application's start query; the empty text when the key isn't there. A plus sign is no blank. */
export function readOnlineQuery(address: string, key: string): string {
  const pairs = new URL(address).search.slice(1).split("&");
  return decodeValue(pairs.map((pair) => pair.split("=")).findLast(([name]) => name === key)?.[1] ?? "");
}

// ---- both ----

/** A value of a start query. One that isn't encoded may hold a bare "%", and stays as it is. */
export function decodeValue(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

/** The address as a browser may keep it: without password and session. */
export const withoutSecrets = (address: string) => address.replace(/&(?:password|sessionId)=[^&]*/g, "");

/** The address without what opens an account, for the log. */
export const maskedAddress = (address: string) =>
  address.replace(/([?&](?:password|sessionId|username)=)[^&]*/g, "$1***");
