import { onUnmounted, type Ref } from "vue";
import { getWsConnected, isRemote, postAN } from "../../host/postAN.ts";
import { expectResults } from "../../host/saves.ts";

/**
 * Gives the function that puts the shown camera into calibration mode (2), or takes it and those shown before out (0).
 * When the phone's Back key ends the tool, the shell ends the modes that it has relayed; those that went to the
 * platform it never saw.
 */
export function useCalibMode(channel: Ref<number>) {
  const calibrating = new Set<number>();

  function setCalibMode(mode: 0 | 2) {
    calibrating.add(channel.value);
    const cameras = mode === 2 ? [channel.value] : calibrating;
    for (const camera of cameras) {
      expectResults(1); // it is no Save, so nobody is told
      const setting = `$BSDCALIBMODE,${mode},${camera + 1}`;
      if (!isRemote() || getWsConnected()) postAN.ANsendSetting(setting);
      // The own connection may be cut without having noticed it; the shell sees to it that the end arrives.
      if (isRemote() && (mode === 0 || !getWsConnected())) postAN.settingByHost(setting);
    }
    if (mode === 0) calibrating.clear();
  }

  function endOnPlatform() {
    if (getWsConnected() && calibrating.size > 0) setCalibMode(0);
  }
  addEventListener("pagehide", endOnPlatform);
  onUnmounted(() => removeEventListener("pagehide", endOnPlatform));

  return setCalibMode;
}
