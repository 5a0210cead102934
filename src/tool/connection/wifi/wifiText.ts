import { pad } from "../../kit/numbers.ts";

/*
 * The recorder writes the names and passwords of networks as three decimal digits for each character: "AB" is
 * "065066". Characters beyond code 999 can't be carried.
 */

export function getWifiASC(codes = ""): string {
  if (codes.length < 3) return "";
  return String.fromCharCode(...(codes.match(/.{1,3}/gs) ?? []).map(Number));
}

export const getWifiASCFormat = (text: string) =>
  text
    .split("")
    .map((unit) => pad(unit.charCodeAt(0), 3).slice(-3))
    .join("");

/** A network's name and password as a setting holds them; null when one of them can't be carried. */
export const credentialCodes = (name: string, password: string) =>
  /[^\0-\u03e7]/.test(name + password) ? null : [name, password].map((text) => getWifiASCFormat(text.trim()));
