import { phone } from "../../phone/phone.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { appType } from "../edition/edition.ts";
import { horizonOrPortrait } from "../kit/orientation.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { followWifi } from "../link/wifiWatch.ts";
import { useUserStore } from "../platform/userStore.ts";
import { readLogin } from "../storage/logins.ts";
import { PrintLog, storeLog } from "../storage/printLog.ts";
import { asksForLogin, submit } from "./autoLogin.ts";

/** What happens when the application starts, comes to the front and goes to the back. Called in the root's set-up. */
export function useStart() {
  const app = useAppStore();
  const tcp = useTcpStore();
  const user = useUserStore();
  const isWifi = () => app.window.appType === APP_TYPE.WIFI_TARVIK;
  let isFirstShow = true;
  let leaveWifi = () => {};

  // A platform session lasts while the application is in front; but whoever logged out must not find it open again.
  let hasLoggedOut = false;
  user.$onAction(({ name, after }) => {
    if (name === "SET_USER_LOGOUT") hasLoggedOut = true;
    if (name !== "login") return;
    after((result) => {
      if (result === true) hasLoggedOut = false;
    });
  });
  async function logInAgain() {
    const httpInfo = await readLogin("httpInfo");
    if (httpInfo) user.refreshLogin({ userInfo: { userInfo: { ...httpInfo }, serve: httpInfo } });
  }

  phone.pages.onApp({
    launch({ query }) {
      app.setCustomApp();
      app.initTheme();
      horizonOrPortrait({ type: "portrait" });
      const { statusBarHeight, platform } = phone.device.systemInfo();
      app.SET_TOP_HEIGHT(statusBarHeight);
      app.SET_PlatForm(platform);
      if (asksForLogin(query)) submit(query);
      else app.SET_APP_TYPE(appType);
    },
    show() {
      if (isWifi()) {
        tcp.SET_TCP_INDEX(0);
        leaveWifi = followWifi(tcp);
      } else if (!isFirstShow && !hasLoggedOut) {
        logInAgain();
      }
      isFirstShow = false;
    },
    hide() {
      leaveWifi();
      if (!isWifi()) {
        PrintLog.log("App Hide");
        user.logout();
      }
      // The application may never come back.
      storeLog();
    },
  });
}
