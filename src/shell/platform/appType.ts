import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { session } from "../storage/storage.ts";
import { useUserStore } from "./userStore.ts";

/** Switches between the recorder over Wi-Fi (1) and the platform (3). */
export function switchAppType(type: number) {
  const [app, user, tcp] = [useAppStore(), useUserStore(), useTcpStore()];
  if (type !== app.window.appType) {
    // What a recorder offers and what the platform permits mean nothing to each other.
    tcp.CLEAR_FUNCTION_LIST();
    user.forgetPermits();
    // Nor has a recorder a use for the platform's session, or for one that is still to come.
    if (type === APP_TYPE.WIFI_TARVIK && (user.token || user.coming)) user.logout();
    // A recorder that is still linked would answer for the platform's vehicle.
    if (type !== APP_TYPE.WIFI_TARVIK) tcp.leaveRecorder();
  }
  app.SET_APP_TYPE(type);
  user.SET_APP_TYPE(type);
  tcp.SET_APP_TYPE(type);
}

/** Switches, also for the next start. */
export function applyAppType(type: number) {
  switchAppType(type);
  session.set("appType", type);
}
