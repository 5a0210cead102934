import { defineStore } from "pinia";
import { markRaw } from "vue";
import type { LocationQueryRaw, Router } from "vue-router";
import { closeWebApp } from "./bridge.ts";
import { tileLayer } from "./tileSources.ts";

export const useOnlineAppStore = defineStore("app", {
  state: () => ({
    theme: "light" as const,
    /** Where a map looks before it has anything to show. */
    apiKey: { center: { lat: 64.58283, lng: -169.11744 } },
    /** The paths that `pushRouter` has opened, oldest first. */
    routerList: [] as string[],
    locale: "zh",
    tileLayer: markRaw(tileLayer),
    /** The key of a tile source. */
    defaultMap: "amap",
    themeVariable: {
      "--global-checked-color": "#009688",
      "--global-primary-color": "#2d8cf0",
      "--global-normal-color": "#1e9fff",
      "--global-danger-color": "#ff5722",
      "--global-warm-color": "#ffb800",
    },
    deviceInfo: {
      devicePixelRatio: 3,
      deviceModel: "",
      deviceId: "",
      deviceOrientation: "",
      deviceType: "",
      model: "",
      /** "ios", "android" or "h5" */
      platform: "",
      system: "",
    },
    themeColor: "",
    /** The edition: a text from the start query, then a number from the shell. */
    versionType: 0 as number | string,
    /** The height of the phone's status area, in px. */
    topHeight: "",
    /** The function ids that the user may use, joined by commas. */
    permitData: "",
    permitAllData: {} as { style?: { app?: { defaultMap?: string | null; themeColor?: string } } },
    /** The function ids that the edition opens, joined by commas. */
    commonOpen: "",
    defaultStyle: {} as { themeColor?: string },
    parentData: {},
    pageTitle: "",
  }),
  actions: {
    pushRouter(router: Router, path: string, query?: LocationQueryRaw) {
      router.push({ path, query });
      this.routerList.push(path);
    },
    goBack(router: Router, step = -1) {
      this.routerList = this.routerList.slice(0, Math.max(0, this.routerList.length + step));
      const last = this.routerList.at(-1);
      if (last && this.routerList.length > 1) router.push(last);
      else closeWebApp();
    },
    setThemeColor(color: string) {
      this.themeColor = color;
    },
  },
});

/** Whether the edition opens a function and the user may use it. An empty list sets no limit. */
export function hasPermission(id: string): boolean {
  const { commonOpen, permitData } = useOnlineAppStore();
  const allows = (ids: string) => !ids || ids.split(",").includes(id);
  return !commonOpen || (allows(commonOpen) && allows(permitData));
}
