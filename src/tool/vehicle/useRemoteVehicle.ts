import { showSuccessToast, showToast } from "vant";
import { LOST } from "../../protocol/recorder/ledger.ts";
import { postAN } from "../host/postAN.ts";
import { expectResult, type Told } from "../host/saves.ts";
import { openLoading } from "../kit/loading.ts";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import { useCarStore } from "../stores.ts";
import { t } from "../texts.ts";

/** The platform had no answer from the recorder, which may have left already to come back under its new number. */
const TIMED_OUT = 20;
/** With these nobody knows whether it took that number; without a code there was no result at all. */
const openCodes = [undefined, LOST, TIMED_OUT];
/** How long a recorder under its new number is asked until it answers. */
const SEARCH_TIME = 5000;

interface Identity {
  deviceId: string;
  deviceName: string;
}

/** The vehicle page's talk through a platform, where the terminal number is the recorder's address. */
export function useRemoteVehicle(page: DeviceTalk, nowCmd: string) {
  const car = useCarStore();
  /** Who the recorder was, while it isn't known whether it took its new number. */
  let former: Identity | undefined;
  /** Ends the wait for the result of its setting. */
  let taken = () => {};
  let takeBack = () => {};
  let stopWait = () => {};
  let searchTimers: (() => void)[] = [];

  function stopSearch() {
    for (const stop of searchTimers) stop();
    searchTimers = [];
  }

  function expectReply(ms: number) {
    stopSearch();
    searchTimers.push(
      page.later(ms, () => {
        stopSearch();
        showToast(t("wifi.searchError"));
      }),
    );
  }

  function reSearch() {
    expectReply(SEARCH_TIME);
    searchTimers.push(page.every(1000, () => page.send(nowCmd, { reads: true, isRepeat: true })));
  }

  function saveLocal(identity: Identity) {
    postAN.ANSetOtherData(identity, 1);
    car.setDeviceId(identity.deviceId);
  }

  /** The recorder leaves the platform and comes back under its new number. */
  function saveLoading() {
    stopWait();
    openLoading("open", car.carSearchTime);
    stopWait = page.later(car.carSearchTime * 1000, reSearch);
  }

  return {
    search() {
      expectReply(3000);
      page.search();
    },

    /** A setting that leaves the number alone. */
    save(settings: string[] | null) {
      former = undefined;
      page.save(settings);
    },

    /** The setting still goes to the old address; all that follows goes to the new one. */
    register(setting: string, identity: Identity, formerName: string, tell: Told) {
      former = undefined;
      const end = expectResult(tell, car.carSearchTime * 1000 + SEARCH_TIME);
      if (!end) return;
      taken = end;
      takeBack = page.keepDraft();
      former = { deviceId: car.deviceId, deviceName: formerName };
      postAN.ANsendSetting(setting);
      saveLocal(identity);
      postAN.ANSetOtherData({}, 3);
      stopSearch();
      saveLoading();
    },

    /** `isCurrent`: the reply carries the number that the tool addresses now. */
    takeReply(isCurrent: boolean) {
      stopSearch();
      if (!former || !isCurrent) return void showToast(t("toast[0]"));
      former = undefined;
      taken();
      stopWait();
      showSuccessToast(t("toast[1]"));
    },

    /** True while the recorder may still come back under its new number. */
    takeRefusal(): boolean {
      if (!former) stopSearch();
      return former !== undefined;
    },

    /** False while the outcome is still open. */
    takeResult(ok: boolean, code?: number): boolean {
      if (former && !ok && openCodes.includes(code)) return false;
      if (former && !ok) {
        saveLocal(former);
        takeBack();
      }
      former = undefined;
      stopWait();
      stopSearch();
      return true;
    },
  };
}
