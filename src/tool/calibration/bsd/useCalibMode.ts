import { onUnmounted, type Ref } from "vue";
import { getWsConnected, postAN } from "../../host/postAN.ts";

/**
 * Gives the function that puts the shown camera into calibration mode (2) or takes it out (0). When the phone's Back
 * key ends the tool, the shell ends the modes that it has relayed; those that went to the platform it never saw.
 */
export function useCalibMode(channel: Ref<number>) {
  const calibrating = new Set<number>();

  function setCalibMode(mode: 0 | 2, camera = channel.value) {
    if (mode === 2) calibrating.add(camera);
    else calibrating.delete(camera);
    postAN.ANsendSetting(`$BSDCALIBMODE,${mode},${camera + 1}`);
  }

  function endOnPlatform() {
    if (getWsConnected()) for (const camera of calibrating) setCalibMode(0, camera);
  }
  addEventListener("pagehide", endOnPlatform);
  onUnmounted(() => removeEventListener("pagehide", endOnPlatform));

  return setCalibMode;
}
