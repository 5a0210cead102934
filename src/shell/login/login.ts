/*
 * Carries out the login that the form describes. `submit` takes the button and then picks a way by
 * the application's mode. The way to the platform awaits its answer in one function, while the one
 * to the recorder only starts the TCP link and is finished by the watcher on `tcp.loginRom`.
 * `loginSubmitting` ties those two halves together and also tells `cancel` which kind of login to
 * end. The configured test account goes to the platform even in recorder mode.
 */
import { onScopeDispose, ref, watch } from "vue";
import { phone } from "../../phone/phone.ts";
import { WIFI_IP } from "../../protocol/recorder/address.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE, LAUNCH_VERSION } from "../edition/constants.ts";
import { launchVersion } from "../edition/edition.ts";
import { settings } from "../edition/settings.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { isOvertaken } from "../platform/account.ts";
import { applyAppType } from "../platform/appType.ts";
import { useUserStore } from "../platform/userStore.ts";
import type { PlatformLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { addToHistory } from "./history.ts";
import type { LoginForm } from "./loginForm.ts";
import { loadRootNode, rememberLogin, toastFailure } from "./platformLogin.ts";
import { toAddress, toShown } from "./server/servers.ts";

/** How long a login may keep the button busy. */
const LONGEST_LOGIN = 10_000;
const HOME = "/pages/home/index";

/** Both logins: to the recorder over its Wi-Fi, and to the platform. */
export function useLogin(form: LoginForm) {
  const [app, tcp, user] = [useAppStore(), useTcpStore(), useUserStore()];
  const loading = ref(false);
  /** The recorder did not answer in time. */
  const noRecorder = ref(false);
  /** A recorder login waits for its link. */
  let loginSubmitting = false;
  /** What the last platform login leads to: it may wait for its answer also when the button is free again. */
  let coming: typeof user.coming;
  let guard: ReturnType<typeof setTimeout> | undefined;

  function begin() {
    loading.value = true;
    noRecorder.value = false;
    clearTimeout(guard);
    // Running out of time frees the button but does not end the login: a recorder that links after
    // 12 s still opens the home page, as `loginSubmitting` stays true. For a slow platform login
    // that flag is false, so `noRecorder` is not raised.
    guard = setTimeout(() => {
      loading.value = false;
      noRecorder.value = loginSubmitting;
    }, LONGEST_LOGIN);
  }
  function end() {
    clearTimeout(guard);
    loading.value = false;
  }
  onScopeDispose(cancel);

  function submit() {
    setTimeout(() => app.initTheme(), 200);
    begin();
    if (launchVersion === LAUNCH_VERSION.IOS) tcp.bridge.getIOSVersion(({ code }) => app.SET_IOS_VERSION(code));
    tcp.bridge.startHttp();
    loginSubmitting = app.window.appType === APP_TYPE.WIFI_TARVIK;
    if (!loginSubmitting) return logInToPlatform();
    if (!isTestAccount(form)) return linkToRecorder();
    PrintLog.warn("启用测试账号");
    // From here on this is a platform login, so the watcher must not take a link for its success,
    // and `cancel` must drop the account rather than close the link.
    loginSubmitting = false;
    Object.assign(form, { ip: toShown(settings.platformAddress), port: settings.samplePort ?? "8337" });
    return logInToPlatform();
  }

  function linkToRecorder() {
    const address = tcp.wifi.wifiIp || WIFI_IP;
    PrintLog.log("路由器IP --->", address);
    tcp.SET_TCP_IP(address);
    // What is known of the earlier recorder and its permissions is dropped before the new link
    // starts, so that it can't be taken for the new recorder's.
    tcp.known.forget();
    tcp.forgetRecorder();
    user.SET_PERMIT_INFO("");
    tcp.init();
  }
  watch(
    () => tcp.loginRom,
    (isLinked) => {
      // The link can also change without a login from this form; only one that `submit` has
      // started may open the home page.
      if (!isLinked || !loginSubmitting) return;
      // Has to be cleared before the pages change: when the login page goes, `cancel` runs, and
      // with the flag still set it would close the link just made.
      loginSubmitting = false;
      end();
      PrintLog.log("成功连接设备");
      applyAppType(APP_TYPE.WIFI_TARVIK);
      user.SET_WIFI_INFO(form);
      tcp.getTimeoutWifiInfo(1000);
      phone.pages.reLaunch(HOME);
    },
  );

  async function logInToPlatform() {
    // The fields are copied before the wait, so what is saved below is what was logged in with,
    // even if the form changes meanwhile.
    const { username, password, platformType, port, rememberPassword } = form;
    const ip = toAddress(form.ip);
    // `begin` has already taken the button, so leaving early without `end` would keep it busy for
    // 10 s.
    if (!ip || !port) {
      end();
      return tell(t("login.ipNotEmpty"));
    }
    const answer = user.login({ userInfo: { username, password, platformType }, serve: { ip, port } });
    // Read before the wait, as a later login may put its own in this place; `cancel` compares the
    // two.
    coming = user.coming;
    const result = await answer;
    // No `end` here: the button and its timer may already belong to the login that overtook this
    // one.
    if (isOvertaken(result)) return;
    if (result !== true) {
      end();
      return toastFailure(result);
    }

    applyAppType(APP_TYPE.NETWORK_TARVIK);
    loadRootNode();
    end();
    phone.pages.reLaunch(HOME);
    const login: PlatformLogin = { username, password, platformType, ip, port, isRemember: rememberPassword };
    await rememberLogin(login);
    await addToHistory(login);
  }

  /** Ends a login that still waits, as the user has left or chosen another one. */
  function cancel() {
    // A platform login is dropped only while it is still the store's current one; otherwise this
    // would log out whoever came after it.
    if (loginSubmitting) tcp.closeTcp();
    else if (coming && coming === user.coming) user.SET_ACCOUNT(null);
    loginSubmitting = false;
    noRecorder.value = false;
    end();
  }

  return { loading, noRecorder, submit, cancel };
}

const isTestAccount = ({ username, password }: LoginForm) =>
  settings.testUsername !== "" && username === settings.testUsername && password === settings.testPassword;
