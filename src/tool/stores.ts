import { defineStore } from "pinia";

/** The recorder and the user for whom the tool was opened. Values of the start query stay texts. */
export const useCarStore = defineStore("car", {
  state: () => ({
    deviceId: "",
    /** How long a recorder takes to register anew after its number was changed, in seconds. */
    carSearchTime: 10,
    runStatusList: [] as string | string[],
    sessionId: "",
    macList: [] as string[],
    functionListStr: "",
    versionType: "",
    launchVersion: "",
    appType: "",
    /** In memory only: never stored, never logged. */
    httpUserInfo: { username: "", password: "" },
  }),
  actions: {
    setDeviceId(deviceId: string) {
      this.deviceId = deviceId;
    },
    setRunStatusList(runStatusList: string | string[]) {
      this.runStatusList = runStatusList;
    },
    setSessionId(sessionId: string) {
      this.sessionId = sessionId;
    },
    setFunctionListStr(functionListStr: string) {
      this.functionListStr = functionListStr;
    },
    setVersionType(versionType: string) {
      this.versionType = versionType;
    },
    setLaunchVersion(launchVersion: string) {
      this.launchVersion = launchVersion;
    },
    setAppType(appType: string) {
      this.appType = appType;
    },
    setHttpUserInfo({ username, password }: { username: string; password: string }) {
      this.httpUserInfo = { username, password };
    },
  },
});

export const useAppStore = defineStore("app", {
  state: () => ({ themeColor: "#2979ff" }),
  actions: {
    setThemeColor(themeColor: string) {
      this.themeColor = themeColor;
    },
  },
});
