import "../ui/theme.css";
import { createPinia } from "pinia";
import { createApp } from "vue";
import { createBrowserPhone } from "../phone/browser/index.ts";
import { phone, setPhone } from "../phone/phone.ts";
import App from "./App.vue";
import { pages } from "./pages.ts";
import { loadTexts } from "./texts.ts";

setPhone(createBrowserPhone({ pages }));
const language = phone.device.getLocale();
document.documentElement.lang = language;
await loadTexts(language);
createApp(App).use(createPinia()).mount("#app");
