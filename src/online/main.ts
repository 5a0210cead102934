import "vant/es/toast/style";
import "vant/es/dialog/style";
import "../ui/theme.css";
import { beforeLeaving } from "../ui/beforeLeaving.ts";
import { installKeyboard } from "../ui/keyboard.ts";
import { setPageLanguage } from "../ui/locale/pageLanguage.ts";
import { installMouse } from "../ui/mouse.ts";
import { installNumberFields } from "../ui/numberFields.ts";
import { installFileWatch } from "../ui/phone.ts";
import { installSecondTapGuard } from "../ui/secondTap.ts";
import { isInApp } from "./host/bridge.ts";
import "./host/receiver.ts";
import { installClickHaptic } from "./kit/haptics.ts";
import { createOnlineApp } from "./start.ts";
import { locale } from "./texts/catalogue.ts";

installFileWatch();
installSecondTapGuard();
installMouse();
installKeyboard();
installNumberFields();
installClickHaptic();
createOnlineApp().then(({ app }) => {
  setPageLanguage(locale.value);
  app.mount("#app");
  // With its window a page is closed without having been left: it still ends the pictures that it has open.
  let hasEnded = false;
  const end = () => {
    if (!hasEnded) app.unmount();
    hasEnded = true;
  };
  addEventListener("pagehide", end);
  beforeLeaving(() => {
    // In another site's page the links of downloads tell of a leaving too.
    if (isInApp()) end();
    return () => hasEnded && location.reload();
  });
  // The browser's Back may bring back the page as it was left.
  addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
});
