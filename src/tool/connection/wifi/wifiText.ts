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
