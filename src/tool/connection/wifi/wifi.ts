import { isOn, sameLength, setting } from "../../kit/command.ts";
import { credentialCodes, getWifiASC } from "./wifiText.ts";

/** The reply "$WIFILIST": the recorder's Wi-Fi module and the networks that it may join. */
export interface WifiList {
  enabled: boolean;
  authorization: string;
  module: string;
  entries: { number: string; name: string; state: string }[];
}

export function readWifiList([enabled, authorization = "", module = "", ...entries]: string[]): WifiList {
  return {
    enabled: isOn(enabled),
    authorization,
    module,
    entries: entries.map((entry) => {
      const [number = "", name, state = ""] = entry.split("#");
      return { number, name: getWifiASC(name), state };
    }),
  };
}

/** One network that the recorder may join. */
export interface WifiEntry {
  /** Not shown, sent back as it came. */
  first: string;
  enabled: boolean;
  name: string;
  password: string;
  ipType: string;
  ip: string;
  mask: string;
  gateway: string;
  dnsType: string;
  dns: string;
  rest: string[];
}

export function readWifiEntry(text: string): WifiEntry {
  const [
    first = "",
    enabled,
    name,
    password,
    ipType = "",
    ip = "",
    mask = "",
    gateway = "",
    dnsType = "",
    dns = "",
    ...rest
  ] = text.split("#");
  return {
    first,
    enabled: isOn(enabled),
    name: getWifiASC(name),
    password: getWifiASC(password),
    ipType,
    ip,
    mask,
    gateway,
    dnsType,
    dns,
    rest,
  };
}

/** The setting holds all entries of the last reply, with the edited one in its place. */
export function wifiSetting(entries: string[], index: number, entry: WifiEntry): string[] | null {
  const { first, enabled, name, password, ipType, ip, mask, gateway, dnsType, dns, rest } = entry;
  const records = entries.map((text) => text.split("#"));
  const codes = credentialCodes([name, password], records[index]?.slice(2, 4) ?? []);
  if (!codes) return null;
  if ([ip, mask, gateway, dns].some((text) => text.includes("#"))) return null;
  const edited = [first, enabled, ...codes, ipType, ip, mask, gateway, dnsType, dns, ...rest];
  return setting(
    "$WIFI",
    records.map((record, place) => (place === index ? sameLength(record, edited) : record)),
    "~",
  );
}

/** A network that the recorder has found. */
export interface FoundNetwork {
  name: string;
  needsPassword: boolean;
}

export const readFoundNetworks = (fields: string[]): FoundNetwork[] =>
  fields.map((field) => {
    const [name, needsPassword] = field.split("#");
    return { name: getWifiASC(name).trim(), needsPassword: needsPassword === "1" };
  });

/** The recorder's own network. */
export interface Hotspot {
  enabled: boolean;
  name: string;
  password: string;
  /** The codes of both, as they came. */
  codes: string[];
  gateway: string;
  mask: string;
  dns: string;
  rest: string[];
}

export function readHotspot([
  enabled,
  name = "",
  password = "",
  gateway = "",
  mask = "",
  dns = "",
  ...rest
]: string[]): Hotspot {
  return {
    enabled: Number(enabled) === 1,
    name: getWifiASC(name),
    password: getWifiASC(password),
    codes: [name, password],
    gateway,
    mask,
    dns,
    rest,
  };
}

export function hotspotSetting({ enabled, name, password, gateway, mask, dns, rest, ...hotspot }: Hotspot) {
  const codes = credentialCodes([name, password], hotspot.codes);
  if (!codes) return null;
  return setting("$WIFIAP", [enabled, ...codes, ...[gateway, mask, dns, ...rest].map((text) => text.trim())]);
}
