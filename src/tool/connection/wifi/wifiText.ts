import { pad } from "../../kit/numbers.ts";
import { t } from "../../texts.ts";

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

const uncarried = /[^\0-\u03e7]/u;

/** Names the first letter of a name or password that can't be carried. */
export function letterError(text: string): string | undefined {
  const [letter] = uncarried.exec(text) ?? [];
  return letter && t("settingsIP.letterError", { letter });
}

/**
 * A network's name and password as a setting holds them; null when one of them can't be carried. `received` are their
 * codes in the record: a text that nobody has changed keeps its outer blanks.
 */
export function credentialCodes(texts: [name: string, password: string], received: string[]): string[] | null {
  if (uncarried.test(texts.join(""))) return null;
  return texts.map((text, index) => {
    const codes = received[index] ?? "";
    return text === getWifiASC(codes) ? codes : getWifiASCFormat(text.trim());
  });
}
