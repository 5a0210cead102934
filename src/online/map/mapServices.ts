import { samplePlatform } from "../../ui/samplePlatform.ts";
import { useOnlineAppStore } from "../host/appStore.ts";
import type { TileSource } from "../host/tileSources.ts";
import { useOnlineUserStore } from "../host/userStore.ts";

/** The sample platform has a world of its own, with tiles and addresses; its vehicles drive nowhere else. */
function sampleWorld(): string | undefined {
  const { ip, port } = useOnlineUserStore().httpInfo;
  const sample = samplePlatform();
  return ip === sample.ip && String(port) === sample.port ? `http://${ip}:${port}` : undefined;
}

/** The source that the user has chosen; none while the shell hasn't said which, and none for an unknown key. */
export function chosenTileSource(): TileSource | undefined {
  const { tileLayer, defaultMap } = useOnlineAppStore();
  const source = useOnlineUserStore().httpInfo.ip ? tileLayer[defaultMap] : undefined;
  const world = sampleWorld();
  return source && world ? { template: `${world}/tiles/{z}/{x}/{y}.svg`, options: {} } : source;
}

/** Whether places are drawn and tapped in GCJ-02. That follows the tiles that are shown, not the key that is chosen. */
export const isMapShifted = (): boolean => chosenTileSource()?.isShifted ?? false;

export const geocoderAddress = (): string => sampleWorld() ?? import.meta.env.VITE_GEOCODER;
