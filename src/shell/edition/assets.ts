import addCom from "./pictures/add-company.svg";
import addCar from "./pictures/add-vehicle.svg";
import uniform_bg from "./pictures/background.svg";
import clear from "./pictures/clear.svg";
import default_logo from "./pictures/default-logo.svg";
import driver from "./pictures/driver.svg";
import language from "./pictures/language.svg";
import personal from "./pictures/personal.svg";
import setting from "./pictures/setting.svg";
import VELDO_logo from "./pictures/veldo-logo.svg";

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
