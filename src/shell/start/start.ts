import { phone } from "../../phone/phone.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { appType } from "../edition/edition.ts";
import { horizonOrPortrait } from "../kit/orientation.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { followWifi } from "../link/wifiWatch.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog, storeLog } from "../storage/printLog.ts";
import { asksForLogin, submit } from "./autoLogin.ts";

/** What happens when the application starts, comes to the front and goes to the back. Called in the root's set-up. */
export function useStart() {
  const app = useAppStore();
  const tcp = useTcpStore();
  const user = useUserStore();
  const isWifi = () => app.window.appType === APP_TYPE.WIFI_TARVIK;
  /** A platform session lasts while the application is in front: what brings the one back that has ended behind. */
  let ended: typeof user.coming;
  let leaveWifi = () => {};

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
      } else if (ended && ended === user.coming) {
        // No login has begun meanwhile.
        user.renewSession();
      }
      ended = undefined;
    },
    hide() {
      leaveWifi();
      // A login that waits for its answer goes on.
      if (!isWifi() && (!user.coming || user.token)) {
        PrintLog.log("App Hide");
        user.logout();
        ended = user.expectSession(true);
      }
      // The application may never come back.
      storeLog();
    },
  });
}
