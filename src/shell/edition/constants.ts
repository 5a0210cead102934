export const APP_TYPE = { WIFI_TARVIK: 1, CLIENT: 2, NETWORK_TARVIK: 3, ACCEPTANCE: 4 } as const;
export const USER_TYPE = APP_TYPE;
export const OPEN_TYPE = { DEFAULT: 1, QC_CODE: 2 } as const;
/** DOUBLE: the login page offers both the recorder login and the platform login. */
export const OPEN_SLIDER = { DEFAULT: 1, DOUBLE: 2 } as const;
export const CUSTOMER_CUSTOMIZE = { DEFAULT: 1 } as const;
export const PERMISSION_SWITCH = { OPEN: true, CLOSE: false } as const;
export const UPDATE_OPEN = { OPEN: true, CLOSE: false } as const;
export const IS_NEW_CUSTOM = { OPEN: true, CLOSE: false } as const;
export const LAUNCH_VERSION = { ANDRIOID: 0, IOS: 1, H5: 2, WINDOWS: 3, MACOS: 4 } as const;
/** The editions that this source serves; other numbers belong to other customers. */
export const VERSION_TYPE = { DEFAULT: 0, DRIVER: 1, OVREK: 11 } as const;
export const APP_VERSION = {
  WIFI_TARVIK: "1.0.0.6",
  CLIENT: "5.11.2",
  NETWORK_TARVIK: "1.0.0.7",
  ACCEPTANCE: "1.0.0.6",
} as const;
