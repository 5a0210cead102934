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
import { session } from "../storage/storage.ts";
import { asksForLogin, submit } from "./autoLogin.ts";

/** What happens when the application starts, comes to the front and goes to the back. Called in the root's set-up. */
export function useStart() {
  const app = useAppStore();
  const tcp = useTcpStore();
  const user = useUserStore();
  const isWifi = () => app.window.appType === APP_TYPE.WIFI_TARVIK;
  let isFirstShow = true;
  let leaveWifi = () => {};

  /**
   * A platform session lasts while the application is in front. It comes back with the account of this window, or after
   * a restart with the stored one; but whoever has logged out must not find it open again.
   */
  async function logInAgain() {
    user.expectRenewal();
    const stored = user.access || session.read("hasLoggedOut") ? null : await readLogin("httpInfo");
    const access = user.access ?? (stored && { userInfo: { ...stored }, serve: stored });
    if (access) user.renewLogin(access);
    else user.endRenewal();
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
      } else if (!isFirstShow) {
        logInAgain();
      }
      isFirstShow = false;
    },
    hide() {
      leaveWifi();
      if (!isWifi()) {
        PrintLog.log("App Hide");
        const hasSession = user.token || user.renewal;
        user.logout();
        if (hasSession) user.expectRenewal();
      }
      // The application may never come back.
      storeLog();
    },
  });
}
