import all from "../kit/pictures/tabs/all.svg";
import allActive from "../kit/pictures/tabs/all_active.svg";
import home from "../kit/pictures/tabs/home.svg";
import homeActive from "../kit/pictures/tabs/home_active.svg";
import me from "../kit/pictures/tabs/me.svg";
import meActive from "../kit/pictures/tabs/me_active.svg";
import { t } from "../texts.ts";

/** The tabs by their pages, in the order of the bar. `target` is the name that the user store remembers. */
export const tabs = {
  "pages/home/index": {
    target: "homeIndex",
    text: () => t("index.homeIndex"),
    iconPath: home,
    selectedIconPath: homeActive,
  },
  "pages/operations/index": {
    target: "operation",
    text: () => t("index.work"),
    iconPath: all,
    selectedIconPath: allActive,
  },
  "pages/me/index": { target: "mine", text: () => t("index.my"), iconPath: me, selectedIconPath: meActive },
};
