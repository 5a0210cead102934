import addCom from "../pictures/edition/add-company.svg";
import addCar from "../pictures/edition/add-vehicle.svg";
import uniform_bg from "../pictures/edition/background.svg";
import clear from "../pictures/edition/clear.svg";
import default_logo from "../pictures/edition/default-logo.svg";
import driver from "../pictures/edition/driver.svg";
import language from "../pictures/edition/language.svg";
import personal from "../pictures/edition/personal.svg";
import setting from "../pictures/edition/setting.svg";
import VELDO_logo from "../pictures/edition/veldo-logo.svg";

/** Pictures by the names that pages and editions use. */
export const assets = {
  language,
  addCar,
  setting,
  personal,
  addCom,
  clear,
  driver,
  driver1: driver,
  uniform_logo: default_logo,
  uniform_melogo: default_logo,
  default_logo,
  uniform_bg,
  appLoginLogo: default_logo,
  appLogo: default_logo,
  appBgImg: uniform_bg,
  VELDO_logo,
};
