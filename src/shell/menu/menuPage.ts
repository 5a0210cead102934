import { ref, watch } from "vue";
import { useOnTop } from "../../ui/useTask.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { permissionSwitch } from "../edition/edition.ts";
import type { MenuEntry } from "../edition/routes.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { choiceToCome } from "../platform/choosing.ts";
import { useUserStore } from "../platform/userStore.ts";
import { isLowPower } from "../platform/vehicleState.ts";
import { PrintLog } from "../storage/printLog.ts";
import { languageCode, t } from "../texts.ts";
import { menus } from "./menus.ts";
import { openFunction } from "./openFunction.ts";

/** What the home page and the operations page share; `refresh` is called when the recorder's functions are known. */
export function useMenuPage(refresh: () => void) {
  const [app, tcp, car, user] = [useAppStore(), useTcpStore(), useCarStore(), useUserStore()];
  const { appType } = app.window;
  const isOnTop = useOnTop();
  const isWifi = appType === APP_TYPE.WIFI_TARVIK;
  const openAlert = ref(false);
  /** A new value makes the search bar refresh the chosen vehicle. */
  const updateDeviceStatus = ref(0);

  const offered = () => {
    const { functionList } = tcp;
    // At a recorder the permits are its own functions: while these are being read, there are only another one's.
    const permitInfo = isWifi && functionList.length && !tcp.funcListMsg ? "" : user.permitInfo;
    PrintLog.log("menus", functionList.join(","), permitInfo);
    // Through a platform every function needs a permit.
    if (!isWifi && user.arePermitsDue) return { home: [], operations: [] };
    return menus({ appType, functionList, permitInfo, permissionSwitch, languageCode: languageCode() });
  };

  watch(
    () => tcp.funcListMsg && tcp.functionList.join(","),
    (functions) => {
      if (!functions) return;
      if (isWifi) user.setWifiPermission(functions);
      refresh();
      app.HIDE_GLOBAL_LOADING();
    },
  );

  /** Opens an entry's page. Through the platform it needs a login and a vehicle whose recorder is awake. */
  function open(entry: MenuEntry) {
    if (!isWifi) {
      PrintLog.log("menu entry", entry.path, car.deviceData.deviceId);
      if (!user.token) return user.goLogin(() => isOnTop() && open(entry));
      if (entry.path !== "carAdd") {
        const choice = choiceToCome();
        if (choice) return openAfter(choice, entry);
        if (!car.deviceData.deviceId) return tell(t("car.selectCar"));
      }
      if (isLowPower(car.deviceData, entry)) {
        openAlert.value = true;
        return;
      }
    }
    openFunction(entry);
  }

  /** A vehicle that was scanned is still being looked up: the function must not open for the one before. */
  async function openAfter(choice: Promise<void>, entry: MenuEntry) {
    const closeMask = openMask({ timedOut: "" });
    await choice;
    closeMask();
    // Without a vehicle now, the look-up has said why.
    if (isOnTop() && car.deviceData.deviceId) open(entry);
  }

  function updateDevice() {
    updateDeviceStatus.value = Math.random();
  }

  return { isWifi, offered, open, openAlert, updateDeviceStatus, updateDevice };
}
