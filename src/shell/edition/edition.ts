/*
 * Works out the fixed settings of the edition once, when the module is first loaded, and exports
 * them as constants. `deriveEdition` is given a switch and a record: with the switch on, small
 * helpers translate the record's numbers into the application type, login choice and launch
 * platform; with it off, constants take their place. The resulting `customOption` is just the base
 * of the look, over which the store later lays the edition's own row. As the function takes both
 * inputs as arguments, tests can try other editions without touching the exported values.
 */
import {
  APP_TYPE,
  APP_VERSION,
  CUSTOMER_CUSTOMIZE,
  IS_NEW_CUSTOM,
  LAUNCH_VERSION,
  OPEN_SLIDER,
  OPEN_TYPE,
  PERMISSION_SWITCH,
  UPDATE_OPEN,
  USER_TYPE,
  VERSION_TYPE,
} from "./constants.ts";
import { appCustomConfig, type EditionRecord } from "./record.ts";

/** Everything that the edition fixes. With `isNewCustom` on, the edition record decides; otherwise the build's constants. */
export function deriveEdition(isNewCustom: boolean, record: EditionRecord) {
  // Worked out even when the record is not in use, which does no harm because every number gives a
  // result.
  const custom = getCustomType(record.customType);
  const appVersion = isNewCustom ? record.versionCode : APP_VERSION.CLIENT;
  const title = isNewCustom ? record.name : "ZantheVMS";
  // `versionType` depends on the environment in both cases. An unset variable gives 11, while "0"
  // is a non-empty string, passes the `||` and selects edition 0.
  return {
    appType: isNewCustom ? custom.customType : APP_TYPE.WIFI_TARVIK,
    appVersion,
    userType: USER_TYPE.CLIENT,
    openType: OPEN_TYPE.DEFAULT,
    customize: CUSTOMER_CUSTOMIZE.DEFAULT,
    launchVersion: isNewCustom ? getReleasePlatform(record.release) : LAUNCH_VERSION.ANDRIOID,
    openSlider: isNewCustom ? custom.isOpenSlider : OPEN_SLIDER.DOUBLE,
    permissionSwitch: isNewCustom ? record.permission : PERMISSION_SWITCH.OPEN,
    versionType: Number(import.meta.env.VITE_VERSION_TYPE || VERSION_TYPE.OVREK),
    updateOpen: isNewCustom ? record.updateAuto : UPDATE_OPEN.CLOSE,
    /** The look before the edition's own row is laid over it. */
    customOption: {
      bgImg: "",
      indexImg: "",
      versionLog: true,
      versionClick: true,
      /** Functions open to every user, whatever the permits. */
      commonOpen: ["00", "01", "03", "06", "07", "08"],
      bgOption: "linear-gradient(rgba(255, 255, 255, 0.9), rgba(255, 255, 255, 0.9)),",
      versionNum: appVersion,
      themeColor: isNewCustom ? record.themeColor : "#2979ff",
      ...getCustomParamByOpen(isNewCustom, record),
      account: {
        homeTitle: title,
        operateTitle: title,
        ip: isNewCustom ? record.ipInfo : "",
        port: isNewCustom ? record.port : "",
      },
      tabBarList: [],
    },
  };
}

/**
 * Types 1 and 2 are both the recorder application and differ in the login page alone: 1 offers
 * both logins, 2 the default. Any other number, known or not, means the platform application.
 */
export function getCustomType(customType: number) {
  if (customType === 1) return { customType: APP_TYPE.WIFI_TARVIK, isOpenSlider: OPEN_SLIDER.DOUBLE };
  if (customType === 2) return { customType: APP_TYPE.WIFI_TARVIK, isOpenSlider: OPEN_SLIDER.DEFAULT };
  return { customType: APP_TYPE.NETWORK_TARVIK, isOpenSlider: OPEN_SLIDER.DEFAULT };
}

/** The launch platform of a publishing platform. */
export function getReleasePlatform(release: number) {
  // The two numberings differ: 1 becomes 2, 2 becomes 1 and 3 becomes 0. The fallback needs `??`,
  // because `||` would take the 0 of release 3 for a missing entry and turn it into 3.
  const platforms: Record<number, number> = { 1: LAUNCH_VERSION.H5, 2: LAUNCH_VERSION.IOS, 3: LAUNCH_VERSION.ANDRIOID };
  return platforms[release] ?? LAUNCH_VERSION.WINDOWS;
}

/**
 * Gives the styles of the logos. A record may leave out any of the four, and an empty style then
 * takes its place, so readers always find an object; the build's own sizes are not mixed in.
 */
export function getCustomParamByOpen(isNewCustom: boolean, record: EditionRecord) {
  if (isNewCustom) {
    const { loginLogoDivStyle = {}, loginLogoStyle = {}, meLogoDivStyle = {}, meLogoStyle = {} } = record;
    return { loginLogoDivStyle, loginLogoStyle, meLogoDivStyle, meLogoStyle };
  }
  return {
    loginLogoDivStyle: { width: "220px", height: "120px" },
    loginLogoStyle: { width: "120px", height: "120px" },
    meLogoDivStyle: {},
    meLogoStyle: { width: "72px", height: "72px" },
  };
}

/** The page that an application type starts with; acceptance has none. No application imports this. */
export const appLaunch = (type: number) => ({ go: type === APP_TYPE.ACCEPTANCE ? "" : "/pages/login/index" });

/**
 * The wider type `boolean` keeps the compiler from treating the value as a fixed `false`. Turning
 * it on hands the decisions to `appCustomConfig`.
 */
export const isNewCustom: boolean = IS_NEW_CUSTOM.CLOSE;
/**
 * These are plain values taken at load time, so a later change to the record does not reach them.
 * With the switch off, `appType` is 1 and `openSlider` is 2.
 */
export const {
  appType,
  launchVersion,
  openSlider,
  permissionSwitch,
  versionType,
  updateOpen,
  customOption,
  // No application imports these.
  appVersion,
  userType,
  openType,
  customize,
} = deriveEdition(isNewCustom, appCustomConfig);
