import { showToast } from "vant";
import { getWsConnected } from "../host/postAN.ts";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import { t } from "../texts.ts";

const CHECK_TIME = 2000;
/** Shorter losses pass in silence. */
const GRACE = 6000;
const REPEAT_TIME = 10_000;

/** Warns while the command socket is lost, once the page has seen it open. */
export function useHotspotProbe(every: DeviceTalk["every"]) {
  let hotspotSeenConnected = getWsConnected();
  let hotspotLostAt = 0;
  let lastHotspotToast = 0;

  every(CHECK_TIME, () => {
    if (getWsConnected()) {
      hotspotSeenConnected = true;
      hotspotLostAt = 0;
      return;
    }
    if (!hotspotSeenConnected) return;
    const now = Date.now();
    hotspotLostAt ||= now;
    if (now - hotspotLostAt < GRACE || now - lastHotspotToast < REPEAT_TIME) return;
    lastHotspotToast = now;
    showToast(t("newWifiRealPlay.hotspotDisconnected"));
  });
}
