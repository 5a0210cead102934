import { decodeValue } from "../../ui/decodeValue.ts";
import { startAddress } from "../../ui/phone.ts";

/** A value of the start query; the empty text when the key isn't there. A plus sign is no blank. */
export function getUrlQuery(key: string): string {
  const pairs = new URL(startAddress()).search.slice(1).split("&");
  return decodeValue(pairs.map((pair) => pair.split("=")).findLast(([name]) => name === key)?.[1] ?? "");
}
