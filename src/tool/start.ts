import type { App } from "vue";
import { decodeValue } from "../protocol/startQuery.ts";
import { setThemeColor } from "../ui/theme.ts";
import { router } from "./router.ts";
import { addRoutes } from "./routes.ts";
import { getQueryString } from "./startQuery.ts";
import { useAppStore, useCarStore } from "./stores.ts";

/** Fills the stores from the start query and opens the page that it names. */
export function openStartPage(app: App) {
  const car = useCarStore();
  car.setDeviceId(getQueryString("deviceId") ?? "");
  car.setRunStatusList(getQueryString("runStatusList") ?? []);
  car.setFunctionListStr(getQueryString("functionListStr") ?? "");
  car.setVersionType(getQueryString("versionType") ?? "");
  car.setLaunchVersion(getQueryString("launchVersion") ?? "");
  car.setAppType(getQueryString("appType") ?? "");
  car.setHttpUserInfo({
    username: decodeValue(getQueryString("username") ?? ""),
    password: decodeValue(getQueryString("password") ?? ""),
  });

  const themeColor = getQueryString("themeColor") ?? "";
  useAppStore().setThemeColor(themeColor);
  if (themeColor) setThemeColor(decodeValue(themeColor));

  // Where the query names no page there is none. Only an address without any query leads to the developers' index.
  const page = getQueryString("hash");
  if (page !== undefined) addRoutes();
  app.use(router);
  return router.push(`/${page ?? ""}`);
}

/** Together with the page's viewport this keeps a double tap or a pinch from zooming. */
export function preventZoom() {
  const cancel = (event: Event) => event.preventDefault();
  document.addEventListener("dblclick", cancel);
  document.addEventListener("gesturestart", cancel);
  document.addEventListener("touchstart", (event) => event.touches.length > 1 && event.preventDefault(), {
    passive: false,
  });
}
