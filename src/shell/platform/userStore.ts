import { defineStore } from "pinia";
import { markRaw } from "vue";
import { phone } from "../../phone/phone.ts";
import type { UserRecord } from "../../platform/client.ts";
import { isServer, type LoginServer, loginServer, platformAddresses } from "../../protocol/platform/address.ts";
import { passwordDigest } from "../../protocol/platform/digest.ts";
import { PlatformType } from "../../protocol/platform/gen/platform_pb.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { appType, permissionSwitch } from "../edition/edition.ts";
import { errorMsg } from "../kit/errorTexts.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { saveLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";
import { session } from "../storage/storage.ts";
import { t } from "../texts.ts";
import { useCarStore } from "./carStore.ts";
import { dropChoice } from "./choosing.ts";
import { servicesFor } from "./connection.ts";
import { grantsOf, type PermitList, permitListOf, readUser } from "./grants.ts";
import { readMissingFunctions } from "./vehicleChoice.ts";
import { type LoginReply, useWebsocketStore } from "./websocketStore.ts";

export interface SessionUser {
  userName: string;
  sessionId: string;
  userGuid: string;
  name: string;
}

interface Account {
  username: string;
  password: string;
}

interface Access {
  userInfo: Account & { platformType?: number };
  /** The address may lack its scheme; `loginType` marks a login by a one-time code. */
  serve: LoginServer & { loginType?: string };
}

/** The error text is empty when a later login or a logout has overtaken this one. */
export type LoginResult = boolean | { err: string };

/** The errors of a request that the platform hasn't answered. */
const UNANSWERED = [996, 998, 999];
/** Before a login that wasn't answered is tried again; each later try waits twice as long. */
const LOGIN_RETRY = 1000;
const LONGEST_LOGIN_RETRY = 16_000;
/** How long the socket may take to accept a renewed login. */
const LONGEST_ACCEPTANCE = 10_000;
/** How long what needs the session waits for a renewed login. */
const LONGEST_RENEWAL = 15_000;

const PERMIT_DELAY = 200;
/** Before permits that the platform has failed to tell are asked for again; each later try waits twice as long. */
const PERMIT_RETRY = 3000;
const LONGEST_PERMIT_RETRY = 48_000;

const noPermits = () => ({
  /** What the platform's socket answered to the login; its token serves the JSON services. */
  permitReq: {} as LoginReply,
  /** The ids of the functions that are switched on, joined with ","; empty until they are known. */
  permitInfo: "",
  permitList: {} as Partial<PermitList>,
  permitAllInfo: {} as UserRecord,
  /** False until the platform has told them; what stands in for them is asked for again. */
  hasPermits: false,
});

/** The user's session with the fleet platform, and what it permits. */
export const useUserStore = defineStore("user", {
  state: () => ({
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
    ...noPermits(),
    toolbarTarget: "homeIndex",
    appType: appType as number,
    /** "code" when the password is the encrypted one that a one-time code has brought. */
    loginType: "",
    /** Counts logins and logouts, of which the latest decides. */
    turn: 0,
    /** Counts the users of this window: a session that comes back from the background is the same user's. */
    owner: 0,
    /** Hears once that the socket has accepted a renewed login. */
    callBack: undefined as ((accepted: true) => void) | undefined,
    /** What the last login was made with, for a renewed one. */
    access: undefined as Access | undefined,
    /** The platform hasn't answered the last login. */
    isUnanswered: false,
    /** From the end of a session in the background to the renewed one. */
    renewal: undefined as { done: Promise<void>; end(): void } | undefined,
  }),
  getters: {
    attachmentUrl: (state) => `${state.serverInfo.ip}:${state.serverInfo.port}${state.attachmentPath}`,
  },
  actions: {
    async login(access: Partial<Access>): Promise<LoginResult> {
      const result = await this.openSession(access);
      if (typeof result === "boolean" || result.err) this.endRenewal();
      return result;
    },
    async openSession({ userInfo, serve }: Partial<Access>): Promise<LoginResult> {
      this.isUnanswered = false;
      if (!userInfo || !serve) return false;
      const server = loginServer(serve);
      if (!isServer(server)) return { err: errorMsg(999) };
      const turn = ++this.turn;
      // A session is nobody's business but its own server's.
      if (server.ip !== this.serverInfo.ip || server.port !== this.serverInfo.port) this.FORGET_SESSION();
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
        if (turn !== this.turn) return { err: "" };
        this.isUnanswered = UNANSWERED.includes(reply.errCode ?? 0);
        if (reply.errCode) return { err: errorMsg(reply.errCode) };
        if (!reply.sessionId) return false;

        const { loginIp, videoIP, socketUrl } = platformAddresses(server);
        // A logout leaves both, so that the same user finds permits and vehicle again.
        if (loginIp !== this.loginIp || username !== this.wsInfo.wsUserName) {
          // After a restart the stored account comes back, which is nobody else's.
          if (this.loginIp) this.owner++;
          this.forgetPermits();
          useCarStore().setDeviceData({});
          useCarStore().SET_ROOT_TREE({});
          useTcpStore().CLEAR_FUNCTION_LIST();
        }
        this.access = { userInfo, serve };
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
    /** Logs in again; the callback hears when the socket has accepted it. */
    refreshLogin({ userInfo, callBack }: { userInfo?: Partial<Access>; callBack?: (accepted: true) => void }) {
      this.callBack = callBack;
      return this.openSession(userInfo ?? {});
    },
    /** The session has gone with the foreground: what needs one waits from now on. */
    expectRenewal() {
      if (this.renewal) return;
      let end = () => {};
      const done = new Promise<void>((resolve) => {
        end = resolve;
      });
      this.renewal = markRaw({ done, end });
    },
    endRenewal() {
      this.renewal?.end();
      this.renewal = undefined;
    },
    /** Logs in again until the platform has answered, unless another login or a logout comes. */
    async renewLogin(access: Access) {
      for (let delay = LOGIN_RETRY; ; delay = Math.min(delay * 2, LONGEST_LOGIN_RETRY)) {
        const login = this.refreshLogin({ userInfo: access, callBack: () => this.endRenewal() });
        const { turn } = this;
        const isOvertaken = () => turn !== this.turn;
        const result = await login;
        if (isOvertaken()) return;
        if (result === true) return void setTimeout(() => isOvertaken() || this.endRenewal(), LONGEST_ACCEPTANCE);
        if (!this.isUnanswered || this.appType === APP_TYPE.WIFI_TARVIK) return this.endRenewal();
        await new Promise((resolve) => setTimeout(resolve, delay));
        if (isOvertaken()) return;
      }
    },
    /** Ends when no login is being renewed any more, or when that has taken too long. */
    async renewed() {
      if (!this.renewal) return;
      let isLate = false;
      let timer: ReturnType<typeof setTimeout> | undefined;
      const late = new Promise<void>((resolve) => {
        timer = setTimeout(() => {
          isLate = true;
          resolve();
        }, LONGEST_RENEWAL);
      });
      while (this.renewal && !isLate) await Promise.race([this.renewal.done, late]);
      clearTimeout(timer);
    },
    /** A login that is under way leads to no session. */
    dropLogin() {
      this.turn++;
      this.endRenewal();
    },
    /** With the record that a one-time code has brought. */
    async codeLogin({ data }: { data?: Partial<LoginServer & Account> }): Promise<LoginResult> {
      if (!data) return false;
      const { username = "", password = "", ip = "", port = "" } = data;
      const record = { username, password, platformType: 1, ip, port, loginType: "code", isRemember: false };
      const result = await this.login({ userInfo: record, serve: record });
      // Back from the background, the application logs in with what is stored.
      if (result === true) await saveLogin("httpInfo", record);
      return result;
    },
    /** Installers have an account of their own, whose session the caller keeps. */
    installLogin({ username, password }: Account) {
      return servicesFor(this).installLogin({
        userName: username,
        password: passwordDigest(password),
        platformType: 2,
      });
    },
    logout() {
      this.turn++;
      useWebsocketStore().close();
      session.remove("httpUserInfo");
      this.LOGOUT_INFO();
      this.endRenewal();
    },
    /** For what needs a login while there is none; `goOn` runs when there is one after all, as it was being renewed. */
    async goLogin(goOn?: () => void) {
      if (this.renewal) {
        const closeMask = openMask({ timedOut: "" });
        await this.renewed();
        closeMask();
      }
      if (this.token && goOn) return goOn();
      if (this.renewal) return tell(errorMsg(999));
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
      if (!this.hasPermits) setTimeout(() => this.loadPermits(), PERMIT_DELAY);
    },
    async loadPermits(retryDelay = PERMIT_RETRY) {
      const { permitReq, turn } = this;
      const { userId, companyId } = permitReq;
      if (!userId || !companyId) return;
      // Not after another login or a logout, nor at a recorder, whose functions are its own.
      const isWanted = () =>
        turn === this.turn && permitReq === this.permitReq && this.appType !== APP_TYPE.WIFI_TARVIK;
      const { data } = await servicesFor(this).getUserInfo({ userId, companyId });
      if (!isWanted()) return;
      const user = data?.code === 200 ? readUser(data.data ?? {}) : undefined;
      if (!user) PrintLog.warn("getUserInfo", data?.code);
      const { permitInfo, permitList } = grantsOf(user, this.appType);
      this.hasPermits = user !== undefined;
      this.SET_PERMIT_ALL_INFO(user ?? {});
      this.SET_PERMIT_LIST(permitList);
      this.SET_PERMIT_INFO(permitInfo);
      // A lost answer must not leave the user without functions until the next login.
      if (data?.code === undefined && retryDelay <= LONGEST_PERMIT_RETRY) {
        setTimeout(() => isWanted() && this.loadPermits(retryDelay * 2), retryDelay);
      }
    },
    /** Without a platform the recorder's functions stand in for the permits. */
    setWifiPermission(functionIds: string) {
      this.hasPermits = false;
      this.SET_PERMIT_INFO(functionIds);
      this.SET_PERMIT_LIST(permitListOf(functionIds.split(","), "funcId"));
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
    FORGET_SESSION() {
      this.token = null;
      this.httpUserInfo = {};
    },
    LOGOUT_INFO() {
      this.FORGET_SESSION();
      this.serverList = [];
      this.wifiInfo = { username: "", password: "" };
    },
    /** They are read again with the next login. */
    forgetPermits() {
      Object.assign(this, noPermits());
    },
    SET_USER_LOGOUT() {
      this.owner++;
      dropChoice();
      this.forgetPermits();
      this.access = undefined;
      session.set("hasLoggedOut", true);
    },
    SET_IP({ login, video }: { login: string; video: string }) {
      this.loginIp = login;
      this.videoIP = video;
    },
    SET_WS_INFO({ username, password }: Account) {
      this.wsInfo = { wsUserName: username, wsPwd: password };
    },
    SET_WIFI_INFO({ username, password }: Account) {
      this.wifiInfo = { username, password };
    },
    SET_APP_TYPE(type: number) {
      this.appType = type;
    },
    SET_TOOLBAR(target: string) {
      this.toolbarTarget = target;
    },
    SET_PERMIT_REQ(reply: LoginReply) {
      this.permitReq = reply;
    },
    SET_PERMIT_INFO(functionIds: string) {
      this.permitInfo = functionIds;
    },
    SET_PERMIT_LIST(list: PermitList) {
      this.permitList = list;
    },
    SET_PERMIT_ALL_INFO(user: UserRecord) {
      this.permitAllInfo = user;
    },
  },
});
