import { onUnmounted, type Ref } from "vue";
import { beforeLeaving } from "../../../ui/beforeLeaving.ts";
import { getWsConnected, isRemote, postAN } from "../../host/postAN.ts";
import { expectResult } from "../../host/saves.ts";

/**
 * Gives the function that puts the shown camera into calibration mode (2), or takes it and those shown before out (0).
 * When the phone's Back key ends the tool, the shell ends the modes that it has relayed; those that went to the
 * platform it never saw. They also pause while the page is hidden, as a phone may close it then without a word.
 */
export function useCalibMode(channel: Ref<number>) {
  const calibrating = new Set<number>();

  function send(mode: 0 | 2, camera: number, surely = false) {
    expectResult(); // it is no Save, so nobody is told
    const setting = `$BSDCALIBMODE,${mode},${camera + 1}`;
    if (!isRemote() || getWsConnected()) postAN.ANsendSetting(setting);
    // The own connection may be cut without having noticed it; the shell sees to it that the end arrives.
    if (isRemote() && (surely || !getWsConnected())) postAN.settingByHost(setting);
  }

  function setCalibMode(mode: 0 | 2) {
    if (channel.value >= 0) calibrating.add(channel.value);
    if (mode === 2) {
      if (!isRemote() || !document.hidden) send(2, channel.value);
      return;
    }
    for (const camera of calibrating) send(0, camera, true);
    calibrating.clear();
  }

  function endOnPlatform() {
    if (getWsConnected() && calibrating.size > 0) setCalibMode(0);
  }

  /** By the own connection only: an end that the shell sends late would undo the new beginning. */
  function followPage() {
    if (!isRemote() || calibrating.size === 0) return;
    if (!document.hidden) setCalibMode(2);
    else if (getWsConnected()) for (const camera of calibrating) send(0, camera);
  }

  /** By the own connection only, too. Over Wi-Fi the shell ends the modes. */
  function pauseLeaving() {
    const isOn = calibrating.size > 0;
    if (getWsConnected()) {
      for (const camera of calibrating) send(0, camera);
      calibrating.clear();
    }
    return () => {
      if (isOn && (!isRemote() || getWsConnected())) setCalibMode(2);
    };
  }

  const stopPausing = beforeLeaving(pauseLeaving);
  addEventListener("pagehide", endOnPlatform);
  document.addEventListener("visibilitychange", followPage);
  onUnmounted(() => {
    stopPausing();
    removeEventListener("pagehide", endOnPlatform);
    document.removeEventListener("visibilitychange", followPage);
  });

  return setCalibMode;
}
