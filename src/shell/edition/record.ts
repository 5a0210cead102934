/** CSS by property. */
export type Style = Record<string, string>;

/** What a customer orders (the form is record.template.json): it makes an edition of its own where `isNewCustom` is on. */
export interface EditionRecord {
  name: string;
  /** 1 PC, 2 iOS, 3 Android */
  release: number;
  themeColor: string;
  /** The login page looks for a newer version. */
  updateAuto: boolean;
  /** 1 full, 2 direct connection only, 3 networked */
  customType: number;
  /** Menus are filtered by the user's permits. */
  permission: boolean;
  versionCode: string;
  ipInfo: string;
  port: string;
  loginLogoDivStyle?: Style;
  loginLogoStyle?: Style;
  meLogoDivStyle?: Style;
  meLogoStyle?: Style;
}

export const appCustomConfig: EditionRecord = {
  name: "ZantheVMS",
  release: 3,
  themeColor: "#2979ff",
  updateAuto: false,
  customType: 1,
  permission: false,
  versionCode: "1.0.0",
  ipInfo: "",
  port: "",
  loginLogoDivStyle: { width: "220px", height: "110px" },
  loginLogoStyle: { width: "110px", height: "110px" },
  meLogoStyle: { width: "72px", height: "72px" },
};
