/*
 * Holds the state that the shell's pages share, and passes the edition's colours and tab icons on
 * to the phone. At launch `setCustomApp` takes the look from the edition and puts it into
 * `window`, and `initTheme` then sends the result to the tab bar, so the two belong in this order.
 * The vehicle tree leaves its selections, company and removed devices in `carSelectData`, where
 * other pages read them through the getters until `CLEAR_TREE_DATA` empties them. Most actions
 * simply replace one value; the lower-case ones are built on these or clear the phone's storage.
 */
import { defineStore } from "pinia";
import { phone } from "../../phone/phone.ts";
import { readableShade } from "../../ui/theme.ts";
import { plainKeys, session } from "../storage/storage.ts";
import { assets } from "./assets.ts";
import { appType, customOption } from "./edition.ts";
import { type EditionLook, getCustomerInfo } from "./look.ts";
import type { MenuGroup } from "./routes.ts";

/**
 * The name becomes a pair of paths: "newMe" gives /static/tabBar/newMe.png and
 * /static/tabBar/newMe_active_blue.png, so both files must exist for each name.
 */
const tabIcons = (name: string) => ({
  iconPath: `/static/tabBar/${name}.png`,
  selectedIconPath: `/static/tabBar/${name}_active_blue.png`,
});

/** A node of the vehicle tree that has been ticked or unticked. */
export interface SelectionEntry {
  id: number;
  parentId: number;
  checked: boolean;
  /** The device ids of all vehicles under it; none while it only follows its parent. */
  list: string[];
}
export type ChosenCompany = { id?: number; name?: string };

/**
 * A function rather than a constant, so that each reset gets new arrays and objects. A shared one
 * would carry changes made in place over into the next selection.
 */
const noSelection = () => ({
  deviceTreeList: [] as SelectionEntry[],
  company: {} as ChosenCompany,
  deleteDeviceList: [] as string[],
});

/** The shell's window, its edition's look, and what its pages hand to each other. */
export const useAppStore = defineStore("app", {
  state: () => ({
    window: {
      width: 0,
      height: 0,
      lang: "en",
      /** 1 recorder over Wi-Fi, 3 platform */
      appType: appType as number,
      topHeight: 44,
      platform: "",
      themeColor: customOption.themeColor,
      tabbarColor: "#7A7E83",
      customAppInfo: {
        ...customOption,
        logo: assets.default_logo,
        meLogo: assets.default_logo,
        meLogoBgColor: customOption.themeColor,
        commonOpen: ["00", "01", "06", "07", "08"],
        account: {},
        tabBarList: [tabIcons("newHome"), tabIcons("newFunc"), tabIcons("newMe")],
      } as Omit<EditionLook, "themeColor">,
      isGlobalLoading: false,
      isTestMode: { isTest: "0", delayTime: 2 },
      iosVersion: "0",
    },
    location: { latitude: 0, longitude: 0 },
    /** The groups that the operations page offers; the function search looks through them. */
    function: { filterFunc: [] as MenuGroup[] },
    /** The version check has run in this process. */
    isFirstUpdateOpen: false,
    isFirstLogin: false,
    carSelectData: noSelection(),
  }),
  getters: {
    treeList: (state) => state.carSelectData.deviceTreeList,
    treeCompany: (state) => state.carSelectData.company,
    // These ids are kept beside the selections and are not taken out of them here. Whoever reads
    // `treeList` has to leave them out.
    treeDeleteList: (state) => state.carSelectData.deleteDeviceList,
  },
  actions: {
    ADD_WINDOW({ windowHeight, windowWidth }: { windowHeight: number; windowWidth: number }) {
      this.window.height = windowHeight;
      this.window.width = windowWidth;
    },
    SET_LANGUAGE(code: string) {
      this.window.lang = code;
    },
    SET_APP_TYPE(type: number) {
      this.window.appType = type;
    },
    SET_TOP_HEIGHT(pixels: number) {
      this.window.topHeight = pixels;
    },
    SET_PlatForm(name: string) {
      this.window.platform = name;
    },
    // The theme colour is kept in `window` itself, apart from the rest of the look. The rest
    // replaces `customAppInfo` as a whole, without merging: a look with an empty `tabBarList` also
    // drops the three default tabs.
    SET_CUSTOM_APP({ themeColor, ...look }: EditionLook) {
      this.window.customAppInfo = look;
      this.window.themeColor = themeColor;
    },
    // Reads whatever the store holds now, so a look that is set later needs another call. The
    // shades are adjusted on the way to the phone and the store keeps the plain colours. An empty
    // `tabBarList` leaves the phone's icons untouched.
    SET_THEME() {
      const { tabbarColor, themeColor, customAppInfo } = this.window;
      phone.pages.setTabStyle({ color: readableShade(tabbarColor), selectedColor: readableShade(themeColor) });
      for (const [index, icons] of customAppInfo.tabBarList.entries()) phone.pages.setTabItem({ index, ...icons });
    },
    // This is a flag and not a counter: the first hide ends the loading display, however many
    // callers have shown it.
    SHOW_GLOBAL_LOADING() {
      this.window.isGlobalLoading = true;
    },
    HIDE_GLOBAL_LOADING() {
      this.window.isGlobalLoading = false;
    },
    SET_FILTER_FUNC(groups: MenuGroup[]) {
      this.function.filterFunc = groups;
    },
    // `isTest` is the string "0" or "1", so it must be compared and not used as a condition: "0"
    // is truthy too. `delayTime` is in seconds.
    SET_CUSTOMER_INFO(setting: { isTest: string; delayTime: number }) {
      this.window.isTestMode = setting;
    },
    SET_IOS_VERSION(version: string) {
      this.window.iosVersion = version;
    },
    SET_UPDATE_OPEN(done: boolean) {
      this.isFirstUpdateOpen = done;
    },
    SET_FIRST_LOGIN(first: boolean) {
      this.isFirstLogin = first;
    },
    // Replaces the whole list, so a caller that wants to keep earlier entries must pass them
    // along.
    SET_DEVICE_TREE_LIST(entries: SelectionEntry[]) {
      this.carSelectData.deviceTreeList = entries;
    },
    SET_COMPANY(company: ChosenCompany) {
      this.carSelectData.company = company;
    },
    DELETE_DEVICE_LIST(devices: string[]) {
      this.carSelectData.deleteDeviceList = devices;
    },
    CLEAR_TREE_DATA() {
      this.carSelectData = noSelection();
    },

    getWindow(size: { windowHeight: number; windowWidth: number }) {
      this.ADD_WINDOW(size);
    },
    /** Forgets favourites, search history and tree nodes, which belong to another user. */
    removeStorage() {
      plainKeys.remove("collectInfo");
      // This key goes through `session`, which stores it with the prefix "storage_". `plainKeys`
      // uses names as they are, so the two cannot be swapped.
      session.remove("searchList");
      plainKeys.remove("allTreeNode");
    },
    /** Lays the edition's look over the default logos. */
    setCustomApp() {
      const { themeColor } = this.window;
      // `customOption` is spread after the logos and would win over them, but it has none of these
      // three keys, so they stand unless the edition's row changes them. `themeColor` is read
      // before the look replaces it and so colours the logo's background.
      const logos = { logo: assets.default_logo, meLogo: assets.default_logo, meLogoBgColor: themeColor };
      this.SET_CUSTOM_APP(getCustomerInfo({ ...logos, ...customOption }));
    },
    initTheme() {
      this.SET_THEME();
    },
    setCustomerInfo(setting: { isTest: string; delayTime: number }) {
      this.SET_CUSTOMER_INFO(setting);
    },
  },
});
