/*
 * Starts the tool: it installs the page-wide handlers, creates the Vue app with its Pinia store,
 * opens the start page and mounts the app last. The query of the page's address decides whether a
 * platform is connected and which language is loaded.
 */
import "vant/es/toast/style";
import "vant/es/dialog/style";
import "../ui/theme.css";
import { createPinia } from "pinia";
import { createApp } from "vue";
import { installKeyboard } from "../ui/keyboard.ts";
import { setPageLanguage } from "../ui/locale/pageLanguage.ts";
import { installMouse } from "../ui/mouse.ts";
import { installNumberFields } from "../ui/numberFields.ts";
import { installFileWatch } from "../ui/phone.ts";
import { installSecondTapGuard } from "../ui/secondTap.ts";
import App from "./App.vue";
import "./host/answers.ts";
import { installClickHaptic } from "./host/haptics.ts";
import { listenToParentPage } from "./host/parentPage.ts";
import { openStartPage, preventZoom } from "./start.ts";
import { getQueryString } from "./startQuery.ts";
import { locale, setLanguage, t } from "./texts.ts";

installFileWatch();
installSecondTapGuard();
preventZoom();
installMouse();
installKeyboard();
installNumberFields();
installClickHaptic();
const platform = getQueryString("url");
// The parent page is listened to only when the query has neither `url` nor `env`.
if (platform === undefined && getQueryString("env") === undefined) listenToParentPage();

const app = createApp(App).use(createPinia());
openStartPage(app);
start();

async function start() {
  // Over the recorder's Wi-Fi the platform's messages aren't needed, and they are a fifth of the code.
  if (platform) (await import("./host/remote.ts")).connectPlatform(platform);
  // Awaited before the title and the mount, so that both find the texts of the chosen language.
  await setLanguage(getQueryString("la") ?? "");
  setPageLanguage(locale.value);
  if (platform) document.title = t("common.appTitle");
  app.mount("#app");
}
