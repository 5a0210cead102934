/*
 * Asks a geocoding service for the address of a map point. Calls made in one go are reduced to the
 * last by a shared counter, and points in China are shifted back to WGS-84 before they are sent.
 * No failure reaches the caller, who gets the empty text instead.
 */
import { useOnlineAppStore } from "../host/appStore.ts";
import { isInChina } from "./datum/china.ts";
import type { Degrees } from "./datum/gcj.ts";
import { Mars2Wgs } from "./datum/marsGrid.ts";
import { geocoderAddress } from "./mapServices.ts";

const TIMEOUT = 2000;

let newest = 0;

/** The address of a point of the map (GCJ-02), or the empty text. Of several calls at once only the last one asks. */
export async function reverseGeocode(longitude: Degrees, latitude: Degrees): Promise<string> {
  const call = ++newest;
  // Lets calls of the same turn raise the counter first; of three, two then return without a
  // request.
  await new Promise((resolve) => setTimeout(resolve));
  const address = geocoderAddress();
  if (call !== newest || !address) return "";

  const serverLang = useOnlineAppStore().locale === "zh" ? "zh" : "en";
  const { x_wgs, y_wgs } = isInChina(Number(latitude), Number(longitude))
    ? Mars2Wgs(longitude, latitude)
    : { x_wgs: longitude, y_wgs: latitude };
  const query = `format=json&accept-language=${serverLang}&lat=${y_wgs}&lon=${x_wgs}&zoom=18&addressdetails=1`;
  try {
    const reply = await fetch(`${address}/reverse?${query}`, { signal: AbortSignal.timeout(TIMEOUT) });
    const { display_name } = await reply.json();
    return reply.ok && typeof display_name === "string" ? display_name : "";
  } catch {
    return "";
  }
}
