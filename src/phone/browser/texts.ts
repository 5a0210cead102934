import { getLocale } from "./locale.ts";

const en = {
  cancel: "Cancel",
  confirm: "OK",
  noPage: "This page is not available in this version.",
  pageFailed: "The page could not be loaded. Check that the application's server is running, then try again.",
  retry: "Try again",
  pressAgain: "Press back again to leave",
  scanHint: "Hold the code inside the frame",
  wifiTitle: "Wi-Fi",
  wifiSettings:
    "Open the Wi-Fi settings of this device, connect to the recorder's network, then come back to this page.",
};

const texts: Record<string, typeof en> = {
  en,
  ru: {
    cancel: "Отмена",
    confirm: "ОК",
    noPage: "В этой версии такой страницы нет.",
    pageFailed: "Не удалось загрузить страницу. Проверьте, что сервер приложения запущен, и повторите попытку.",
    retry: "Повторить",
    pressAgain: "Нажмите «Назад» ещё раз, чтобы выйти",
    scanHint: "Наведите рамку на код",
    wifiTitle: "Wi-Fi",
    wifiSettings:
      "Откройте настройки Wi-Fi этого устройства, подключитесь к сети регистратора и вернитесь на эту страницу.",
  },
  "zh-Hans": {
    cancel: "取消",
    confirm: "确定",
    noPage: "此版本没有该页面。",
    pageFailed: "页面加载失败。请确认应用服务正在运行，然后重试。",
    retry: "重试",
    pressAgain: "再按一次返回键退出",
    scanHint: "将二维码放入框内",
    wifiTitle: "Wi-Fi",
    wifiSettings: "请打开本设备的 Wi-Fi 设置，连接录像机的网络，然后返回此页面。",
  },
};

/** What the phone itself says; its language is fixed until the application restarts. */
export const text = texts[getLocale()] ?? en;

/** A text that may depend on the catalogue in use. */
export const textOf = (given: string | (() => string) = "") => (typeof given === "function" ? given() : given);
