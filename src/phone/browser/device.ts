/*
 * Answers the application's questions about its device with the browser's own means: navigator for
 * vibration and location, the document for sizes, localStorage and Cache Storage for the cache.
 * Scanning instead puts a component over the pages and waits for its answer. Failures of location
 * and scanning are thrown as objects with an errMsg of the form "name:fail reason".
 */
import type { Device } from "../phone.ts";
import CodeScanner from "./CodeScanner.vue";
import { readPicture } from "./codes.ts";
import { dialogs } from "./dialogs.ts";
import { ask } from "./layers.ts";
import { getLocale, setLocale } from "./locale.ts";
import { storedKeys } from "./store.ts";
import { text } from "./texts.ts";

/** How long a phone may search for satellites. */
const locationTimeout = 20_000;

export const device: Device = {
  systemInfo: () => ({
    platform: "android",
    statusBarHeight: 0,
    system: navigator.userAgent,
    language: getLocale(),
    windowWidth: document.body.clientWidth,
    windowHeight: document.body.clientHeight,
    devicePixelRatio,
  }),
  getLocale,
  setLocale,
  vibrate: (ms) => navigator.vibrate?.(ms) ?? false,

  getLocation: () =>
    new Promise((resolve, reject) => {
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
        ({ code, message }) => {
          // Code 2, a position that can't be had, isn't in the table and falls through to the
          // browser's own message.
          const reason = { 1: "auth deny", 3: "timeout" }[code] ?? message;
          reject({ errMsg: `getLocation:fail ${reason}` });
        },
        { enableHighAccuracy: true, timeout: locationTimeout },
      );
    }),

  async scanCamera({ scanType: kinds }) {
    type Answer = { code?: string; kind?: string; errMsg?: string };
    // The back key answers with the third argument, so a dismissed scanner has no code and ends in
    // "scanCode:fail cancel".
    const { code, kind = "", errMsg } = await ask<Answer>(CodeScanner, { kinds }, { errMsg: "cancel" });
    if (code === undefined) throw { errMsg: `scanCode:fail ${errMsg}` };
    return { result: code, scanType: kind, charSet: "utf-8", path: "" };
  },
  readCode: readPicture,

  /** No page can open them in a browser. */
  openWifiSettings() {
    dialogs.hideLoading(); // its owner waits for settings that cover the application
    dialogs.modal({ title: text.wifiTitle, content: text.wifiSettings, showCancel: false });
  },

  async cacheSize() {
    // A Blob counts UTF-8 bytes where a string's length would count UTF-16 units: "é" adds 2, not
    // 1. Keys count as well as values.
    let size = new Blob(storedKeys().flatMap((key) => [key, localStorage.getItem(key) ?? ""])).size;
    for (const name of await caches.keys()) {
      const cache = await caches.open(name);
      for (const response of await cache.matchAll()) size += (await response.blob()).size;
    }
    return size;
  },
  async clearCache() {
    // Empties Cache Storage alone; what localStorage holds stays.
    for (const name of await caches.keys()) await caches.delete(name);
  },
};
