import { computed } from "vue";
import { useRoute, useRouter } from "vue-router";
import { hasPermission, useOnlineAppStore } from "../host/appStore.ts";
import { closeWebApp } from "../host/bridge.ts";
import { canGoBack } from "../host/history.ts";

/** As a target, it stands for the shell. */
export const HOME = "/homeIndex";

/** Gives the way back: to the page under this one, else out of the application. Only iOS heeds the target. */
export function useBack() {
  const router = useRouter();
  const app = useOnlineAppStore();
  return (target = "") => {
    const { platform } = app.deviceInfo;
    // It is empty until the host has spoken, which may never happen.
    if (!["ios", "android", "h5", ""].includes(platform)) return;
    if (platform === "ios" && (!target || target === HOME)) closeWebApp();
    else if (canGoBack()) router.back();
    else if (platform === "ios") router.replace(target);
    else closeWebApp();
  };
}

/** The full path of the page that has opened this one, if it has named itself. */
export const useCaller = () => String(useRoute().query.routeUrl ?? "");

/** For a page's vehicle row. The page learns of the choice by watching `deviceData`. */
export function useVehiclePicker() {
  const router = useRouter();
  const app = useOnlineAppStore();
  const canPick = computed(() => Number(app.versionType) !== 1 && hasPermission("00"));
  const pickVehicle = () => {
    if (canPick.value) router.push({ path: "/carSelect", query: { routeUrl: router.currentRoute.value.fullPath } });
  };
  return { canPick, pickVehicle };
}
