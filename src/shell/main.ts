/*
 * Starts the application in a browser: input helpers first, then the phone, then texts and the Vue
 * application. The language comes from the phone, so `setPhone` must run before `phone.device` is
 * read. Mounting waits for both text loads, so the first render finds its texts.
 */
import "../ui/theme.css";
import { createPinia } from "pinia";
import { createApp } from "vue";
import { createBrowserPhone } from "../phone/browser/index.ts";
import { phone, setPhone } from "../phone/phone.ts";
import { installKeyboard } from "../ui/keyboard.ts";
import { setKitLocale } from "../ui/locale/kitLocale.ts";
import { installMouse } from "../ui/mouse.ts";
import { installNumberFields } from "../ui/numberFields.ts";
import { installSecondTapGuard } from "../ui/secondTap.ts";
import App from "./App.vue";
import { versionType } from "./edition/edition.ts";
import { pages } from "./pages.ts";
import { loadTexts } from "./texts.ts";
import { getLocaleLanguage } from "./web/language.ts";

installSecondTapGuard();
installMouse();
installKeyboard();
installNumberFields();
setPhone(createBrowserPhone({ pages }));
const language = phone.device.getLocale();
document.documentElement.lang = language;
Promise.all([loadTexts(language, versionType), setKitLocale(getLocaleLanguage(language))]).then(() =>
  createApp(App).use(createPinia()).mount("#app"),
);
