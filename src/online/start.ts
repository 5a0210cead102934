import { createPinia } from "pinia";
import { createApp } from "vue";
import { createRouter } from "vue-router";
import App from "./App.vue";
import { handleAppMessage } from "./appMessages.ts";
import { useOnlineAppStore } from "./host/appStore.ts";
import { onParentMessage } from "./host/bridge.ts";
import { useOnlineCarStore } from "./host/carStore.ts";
import { createPageHistory } from "./host/history.ts";
import { getUrlQuery } from "./host/startQuery.ts";
import { touch } from "./kit/touch.ts";
import { socket } from "./platform/socket.ts";
import { routes } from "./routes.ts";
import { setLanguage } from "./texts/catalogue.ts";

/** The application as its start query asks for it, ready to be mounted. */
export async function createOnlineApp() {
  const router = createRouter({ history: createPageHistory(), routes });
  const app = createApp(App).directive("touch", touch).use(createPinia()).provide("socket", socket);
  readStartQuery();
  // Before anything is waited for: an embedding page speaks as soon as its frame has loaded.
  app.onUnmount(onParentMessage((message) => handleAppMessage(message, "h5")));
  app.use(router);
  // In place of the first entry, so that Back finds no home page under it.
  const opened = router.replace(`/${getUrlQuery("hash")}`);
  await Promise.all([setLanguage(getUrlQuery("la"), getUrlQuery("versionType")), opened.catch(console.error)]);
  return { app, router };
}

function readStartQuery() {
  useOnlineCarStore().$patch({ deviceId: getUrlQuery("deviceId"), iosVersion: getUrlQuery("iosVersion") });
  const store = useOnlineAppStore();
  store.$patch({
    topHeight: getUrlQuery("topHeight"),
    versionType: getUrlQuery("versionType"),
    locale: getUrlQuery("la"),
  });
  store.setThemeColor(getUrlQuery("themeColor"));
}
