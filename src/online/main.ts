import "vant/es/toast/style";
import "vant/es/dialog/style";
import "../ui/theme.css";
import { installMouse } from "../ui/mouse.ts";
import "./host/receiver.ts";
import { installClickHaptic } from "./kit/haptics.ts";
import { createOnlineApp } from "./start.ts";
import { locale } from "./texts/catalogue.ts";

installMouse();
installClickHaptic();
createOnlineApp().then(({ app }) => {
  document.documentElement.lang = locale.value === "tw" ? "zh-Hant" : locale.value;
  app.mount("#app");
});
