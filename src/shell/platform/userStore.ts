import { defineStore } from "pinia";
import { phone } from "../../phone/phone.ts";
import { isServer, type LoginServer, loginServer, platformAddresses } from "../../protocol/platform/address.ts";
import { passwordDigest } from "../../protocol/platform/digest.ts";
import { PlatformType } from "../../protocol/platform/gen/platform_pb.ts";
import { useAppStore } from "../edition/appStore.ts";
import { appType, permissionSwitch } from "../edition/edition.ts";
import { errorMsg, hasNoAnswer } from "../kit/errorTexts.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { saveLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";
import { session } from "../storage/storage.ts";
import { t } from "../texts.ts";
import { type Account, type Credentials, isSameUser, type LoginResult } from "./account.ts";
import { forgetOtherUser } from "./belongings.ts";
import { useCarStore } from "./carStore.ts";
import { dropChoice } from "./choosing.ts";
import { servicesFor } from "./connection.ts";
import { arePermitsDue, loadPermits, mayHaveRecord, noPermits, permitOperations } from "./permits.ts";
import { noneToCome, renewalOperations } from "./renewal.ts";
import { readMissingFunctions } from "./vehicleChoice.ts";
import { type LoginReply, useWebsocketStore } from "./websocketStore.ts";

export interface SessionUser {
  userName: string;
  sessionId: string;
  userGuid: string;
  name: string;
}

const PERMIT_DELAY = 200;

/** Whose window this is, his session with the fleet platform, and what it permits. */
export const useUserStore = defineStore("user", {
  state: () => ({
    /**
     * Whose window this is, from the moment a login begins; null for nobody's. Undefined until somebody has tried to
     * log in: then the stored account counts, unless its user has logged out.
     */
    account: (session.read("hasLoggedOut") ? null : undefined) as Account | null | undefined,
    /** An empty record without a session. */
    httpUserInfo: {} as Partial<SessionUser>,
    userInfo: { userName: "", userGuid: "" },
    /** The login server, its address with the scheme. */
    serverInfo: {} as Partial<LoginServer>,
    serverList: [] as object[],
    loginIp: "",
    videoIP: "",
    /** With this the device tool logs in by itself. */
    wsInfo: { wsUserName: "", wsPwd: "" },
    /** The last recorder login over Wi-Fi, in memory only. */
    wifiInfo: { username: "", password: "" },
    /** The session id; null without a platform login. */
    token: null as string | null,
    expiry: null as string | null,
    attachmentPath: "/v1/api/mgmt/deviceSetup/attachment/",
    toolbarTarget: "homeIndex",
    appType: appType as number,
    /** "code" when the password is the encrypted one that a one-time code has brought. */
    loginType: "",
    ...noneToCome(),
    ...noPermits(),
  }),
  getters: {
    attachmentUrl: (state) => `${state.serverInfo.ip}:${state.serverInfo.port}${state.attachmentPath}`,
    arePermitsDue,
    mayHaveRecord,
  },
  actions: {
    ...renewalOperations,
    ...permitOperations,

    async login({ userInfo, serve }: Partial<Account>): Promise<LoginResult> {
      if (!userInfo || !serve) return false;
      this.SET_ACCOUNT({ userInfo, serve });
      const coming = this.expectSession();
      const result = await this.openSession({ userInfo, serve });
      if (coming !== this.coming) return { err: "" };
      if (result === true) forgetOtherUser({ userInfo, serve });
      else this.SET_ACCOUNT(null);
      this.endWait();
      return result;
    },
    /** Logs the window's user in again; the callback hears when the socket has accepted it. */
    refreshLogin({ userInfo, callBack }: { userInfo: Account; callBack?: (accepted: true) => void }) {
      this.callBack = callBack;
      return this.openSession(userInfo);
    },
    async openSession({ userInfo, serve }: Account): Promise<LoginResult> {
      const server = loginServer(serve);
      if (!isServer(server)) return { err: errorMsg(999) };
      const { coming } = this;
      this.SET_SERVER_INFO(server);
      const username = userInfo.username.trim();
      const password = serve.loginType ? userInfo.password : userInfo.password.trim();
      const request = {
        userName: username,
        ...(serve.loginType ? { encryptedPwd: password } : { userPassword: password }),
        platformType: PlatformType.Android,
      };
      try {
        const reply = await servicesFor(this).Login(request);
        if (coming !== this.coming) return { err: "" };
        const { errCode = 0 } = reply;
        if (errCode) return { err: errorMsg(errCode), ...(hasNoAnswer(reply) && { isUnanswered: true }) };
        if (!reply.sessionId) return false;

        const { loginIp, videoIP, socketUrl } = platformAddresses(server);
        session.remove("hasLoggedOut");
        this.loginType = serve.loginType ?? "";
        this.ADD_LOGIN_INFO(username, reply);
        this.SET_IP({ login: loginIp, video: videoIP });
        this.SET_WS_INFO({ username, password });
        useWebsocketStore().init({ url: socketUrl, user: request, onLogin: (accepted) => this.setGuid(accepted) });
        session.set("httpUserInfo", { username, ip: server.ip, port: server.port });
        session.set("serverList", this.serverList);
        return true;
      } catch (failure) {
        PrintLog.error("网络连接中断");
        return { err: `${errorMsg(400)}: ${failure instanceof Error ? failure.message : failure}` };
      }
    },
    /** With the record that a one-time code has brought. */
    async codeLogin({ data }: { data?: Partial<LoginServer & Credentials> }): Promise<LoginResult> {
      if (!data) return false;
      const { username = "", password = "", ip = "", port = "" } = data;
      const record = { username, password, platformType: 1, ip, port, loginType: "code", isRemember: false };
      const result = await this.login({ userInfo: record, serve: record });
      // After a restart the application comes back from the background with what is stored.
      if (result === true) await saveLogin("httpInfo", record);
      return result;
    },
    /** Installers have an account of their own, whose session the caller keeps. */
    installLogin({ username, password }: Credentials) {
      return servicesFor(this).installLogin({
        userName: username,
        password: passwordDigest(password),
        platformType: 2,
      });
    },
    /** Ends the session, or the login that leads to one. The window stays its user's. */
    logout() {
      useWebsocketStore().close();
      session.remove("httpUserInfo");
      this.LOGOUT_INFO();
      this.endWait();
    },

    /** For what needs a login while there is none; `goOn` runs when there is one after all, as it was under way. */
    async goLogin(goOn?: () => void) {
      if (this.coming) {
        const closeMask = openMask({ timedOut: "" });
        await this.settled();
        closeMask();
      }
      if (this.token && goOn) return goOn();
      if (this.coming) return tell(errorMsg(999));
      const confirmed = await phone.dialogs.modal({ title: t("me.pompt"), content: t("login.notLogin") });
      if (confirmed) phone.pages.navigateTo("/pages/login/index");
    },

    /** The socket has accepted the login. */
    setGuid(reply: LoginReply) {
      if (!reply.sessionId) return;
      this.LOGIN_SET_GUID(reply.sessionId);
      readMissingFunctions();
      this.callBack?.(true);
      this.callBack = undefined;
      if (!permissionSwitch) return;
      this.SET_PERMIT_REQ(reply);
      if (!this.hasPermits) setTimeout(() => loadPermits(this), PERMIT_DELAY);
    },

    /** Ends the former session, and forgets what belongs to another user than this one. */
    SET_ACCOUNT(account: Account | null) {
      const isSame = account && this.account && isSameUser(account, this.account);
      this.logout();
      this.account = account;
      // Permits that are still under way were asked for with the former session.
      this.SET_PERMIT_REQ({});
      if (isSame) return;
      dropChoice();
      this.forgetPermits();
      this.SET_WS_INFO(account?.userInfo ?? { username: "", password: "" });
      useCarStore().setDeviceData({});
      useCarStore().SET_ROOT_TREE({});
      useTcpStore().CLEAR_FUNCTION_LIST();
      useAppStore().SET_FILTER_FUNC([]);
    },
    SET_USER_LOGOUT() {
      this.SET_ACCOUNT(null);
      session.set("hasLoggedOut", true);
    },
    setToken({ sid, expiry = null }: { sid: string; expiry?: string | null }) {
      this.token = sid;
      this.expiry = expiry;
    },
    SET_SERVER_INFO({ ip, port }: LoginServer) {
      this.serverInfo = { ip, port };
    },
    ADD_LOGIN_INFO(userName: string, { sessionId = "", serverInfoResp = [] }: LoginReply) {
      this.httpUserInfo = { userName, sessionId, userGuid: "", name: userName };
      this.token = sessionId;
      this.serverList = serverInfoResp;
    },
    LOGIN_SET_GUID(sessionId: string) {
      Object.assign(this.httpUserInfo, { userGuid: sessionId, sessionId });
    },
    LOGOUT_INFO() {
      this.token = null;
      this.httpUserInfo = {};
      this.serverList = [];
      this.wifiInfo = { username: "", password: "" };
    },
    SET_IP({ login, video }: { login: string; video: string }) {
      this.loginIp = login;
      this.videoIP = video;
    },
    SET_WS_INFO({ username, password }: Credentials) {
      this.wsInfo = { wsUserName: username, wsPwd: password };
    },
    SET_WIFI_INFO({ username, password }: Credentials) {
      this.wifiInfo = { username, password };
    },
    SET_APP_TYPE(type: number) {
      this.appType = type;
    },
    SET_TOOLBAR(target: string) {
      this.toolbarTarget = target;
    },
  },
});
