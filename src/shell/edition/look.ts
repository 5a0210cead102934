import { version } from "../../../package.json";
import { assets } from "./assets.ts";
import { VERSION_TYPE } from "./constants.ts";
import { isNewCustom, versionType } from "./edition.ts";
import type { Style } from "./record.ts";
import { settings } from "./settings.ts";

/** Logos, titles, colours and open functions of an edition. */
export interface EditionLook {
  logo: string;
  meLogo: string;
  bgImg: string;
  indexImg: string;
  /** A gradient laid over the background picture, with its closing comma. */
  bgOption: string;
  versionLog: boolean;
  versionClick: boolean;
  versionNum: string;
  commonOpen: string[];
  themeColor: string;
  loginLogoDivStyle: Style;
  loginLogoStyle: Style;
  meLogoDivStyle: Style;
  meLogoStyle: Style;
  meLogoName?: Style;
  meLogoBgColor: string;
  account: { homeTitle?: string; operateTitle?: string; ip?: string; port?: string };
  /** Icons that replace those of the page table, one entry a tab. */
  tabBarList: { iconPath: string; selectedIconPath: string }[];
}

/** A picture that covers a page under the edition's gradient; nothing without a picture. */
export function backdrop(picture: string, { bgOption }: Pick<EditionLook, "bgOption">): Style {
  // An inlined picture holds single quotes.
  return picture ? { background: `${bgOption} url("${picture}") center / cover` } : {};
}

/** The look with the edition's own row laid over it. */
export function getCustomerInfo(look: EditionLook, edition = versionType, newCustom = isNewCustom): EditionLook {
  return { ...look, ...row(edition, newCustom) };
}

function row(edition: number, newCustom: boolean): Partial<EditionLook> {
  if (edition === VERSION_TYPE.OVREK) {
    return {
      logo: assets.VELDO_logo,
      meLogo: assets.VELDO_logo,
      bgImg: assets.uniform_bg,
      indexImg: assets.uniform_bg,
      bgOption: "",
      versionNum: version,
      versionClick: false,
      account: { homeTitle: "VELDO Control", operateTitle: "VELDO Control" },
    };
  }
  if (edition === VERSION_TYPE.DEFAULT && newCustom) {
    return {
      logo: assets.appLoginLogo,
      meLogo: assets.appLogo,
      bgImg: assets.appBgImg,
      indexImg: assets.appBgImg,
      bgOption: "",
    };
  }
  const logos = { logo: assets.default_logo, meLogo: assets.default_logo };
  if (edition === VERSION_TYPE.DEFAULT) return { ...logos, account: { ip: settings.platformAddress, port: "8337" } };
  return logos;
}
