/*
 * Holds the phone's own short texts in several languages and picks one catalogue by the current
 * locale. The choice is made once, when the module is first loaded, so a change of language shows
 * only after a reload. `text` is then a plain object whose fields can be read directly. `textOf`
 * serves callers whose text may come from another catalogue: it calls a function at the moment of
 * use and gives a plain text back as it is, or the empty text when nothing was given.
 */
import { getLocale } from "./locale.ts";

/**
 * This object sets the shape of the other catalogues: `typeof en` is the type they must fit. A key
 * added here is a type error in the others until they have it too. Its fields have the type
 * string; with `as const` they would be the English words themselves, and no translation would
 * fit. It is also the fallback for a locale without a catalogue.
 */
const en = {
  cancel: "Cancel",
  back: "Back",
  confirm: "OK",
  noPage: "There is no page at this address.",
  pageFailed: "The page could not be loaded. Check that the application's server is running, then try again.",
  retry: "Try again",
  pressAgain: "Press back again to leave",
  scanHint: "Hold the code inside the frame",
  wifiTitle: "Wi-Fi",
  wifiSettings:
    "Open the Wi-Fi settings of this device, connect to the recorder's network, then come back to this page.",
};

/**
 * Stands apart because two entries below share it, "pt" and "pt-BR"; a change here shows in both,
 * while "pt-PT" has texts of its own. It is checked against the English shape only where it is put
 * into the table. As it goes in by name, a missing key is an error there, but a surplus one isn't
 * reported.
 */
const pt = {
  cancel: "Cancelar",
  back: "Voltar",
  confirm: "OK",
  noPage: "Não há nenhuma página neste endereço.",
  pageFailed:
    "Não foi possível carregar a página. Verifique se o servidor do aplicativo está em execução e tente novamente.",
  retry: "Tentar novamente",
  pressAgain: "Toque em Voltar outra vez para sair",
  scanHint: "Mantenha o código dentro da moldura",
  wifiTitle: "Wi-Fi",
  wifiSettings: "Abra os ajustes de Wi-Fi deste dispositivo, conecte-se à rede do gravador e volte a esta página.",
};

/**
 * Keys must equal what `getLocale` gives, letter for letter, as there is no search for a related
 * language: "pt-BR" finds its entry, but "es-MX" would find none and get English. The fallback
 * takes the whole catalogue, not single texts, so an entry has to be complete. A new language
 * needs only a new entry here.
 */
const texts: Record<string, typeof en> = {
  en,
  ru: {
    cancel: "Отмена",
    back: "Назад",
    confirm: "ОК",
    noPage: "По этому адресу нет страницы.",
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
    back: "返回",
    confirm: "确定",
    noPage: "该地址没有页面。",
    pageFailed: "页面加载失败。请确认应用服务正在运行，然后重试。",
    retry: "重试",
    pressAgain: "再按一次返回键退出",
    scanHint: "将二维码放入框内",
    wifiTitle: "Wi-Fi",
    wifiSettings: "请打开本设备的 Wi-Fi 设置，连接录像机的网络，然后返回此页面。",
  },
  "zh-Hant": {
    cancel: "取消",
    back: "返回",
    confirm: "確定",
    noPage: "此網址沒有頁面。",
    pageFailed: "頁面載入失敗。請確認應用程式的服務正在執行，然後重試。",
    retry: "重試",
    pressAgain: "再按一次返回鍵離開",
    scanHint: "將 QR 碼放入框內",
    wifiTitle: "Wi-Fi",
    wifiSettings: "請開啟本裝置的 Wi-Fi 設定，連線至錄影機的網路，然後返回此頁面。",
  },
  es: {
    cancel: "Cancelar",
    back: "Volver",
    confirm: "Aceptar",
    noPage: "No hay ninguna página en esta dirección.",
    pageFailed:
      "No se pudo cargar la página. Compruebe que el servidor de la aplicación esté en marcha y vuelva a intentarlo.",
    retry: "Reintentar",
    pressAgain: "Pulse Atrás otra vez para salir",
    scanHint: "Mantenga el código dentro del marco",
    wifiTitle: "Wi-Fi",
    wifiSettings:
      "Abra los ajustes de Wi-Fi de este dispositivo, conéctese a la red del grabador y vuelva a esta página.",
  },
  pt,
  "pt-BR": pt,
  "pt-PT": {
    cancel: "Cancelar",
    back: "Voltar",
    confirm: "OK",
    noPage: "Não existe nenhuma página neste endereço.",
    pageFailed:
      "Não foi possível carregar a página. Verifique se o servidor da aplicação está em execução e tente novamente.",
    retry: "Tentar novamente",
    pressAgain: "Toque em Voltar outra vez para sair",
    scanHint: "Mantenha o código dentro da moldura",
    wifiTitle: "Wi-Fi",
    wifiSettings: "Abra as definições de Wi-Fi deste dispositivo, ligue-se à rede do gravador e volte a esta página.",
  },
  vi: {
    cancel: "Hủy",
    back: "Quay lại",
    confirm: "OK",
    noPage: "Không có trang nào ở địa chỉ này.",
    pageFailed: "Không tải được trang. Hãy kiểm tra máy chủ của ứng dụng đang chạy rồi thử lại.",
    retry: "Thử lại",
    pressAgain: "Nhấn Quay lại lần nữa để thoát",
    scanHint: "Giữ mã bên trong khung",
    wifiTitle: "Wi-Fi",
    wifiSettings: "Hãy mở cài đặt Wi-Fi của thiết bị này, kết nối với mạng của đầu ghi rồi quay lại trang này.",
  },
  th: {
    cancel: "ยกเลิก",
    back: "กลับ",
    confirm: "ตกลง",
    noPage: "ไม่มีหน้าเว็บที่ที่อยู่นี้",
    pageFailed: "โหลดหน้าไม่ได้ โปรดตรวจสอบว่าเซิร์ฟเวอร์ของแอปทำงานอยู่ แล้วลองอีกครั้ง",
    retry: "ลองอีกครั้ง",
    pressAgain: "กดกลับอีกครั้งเพื่อออก",
    scanHint: "วางรหัสให้อยู่ในกรอบ",
    wifiTitle: "Wi-Fi",
    wifiSettings: "เปิดการตั้งค่า Wi-Fi ของอุปกรณ์นี้ เชื่อมต่อกับเครือข่ายของเครื่องบันทึก แล้วกลับมาที่หน้านี้",
  },
  ar: {
    cancel: "إلغاء",
    back: "رجوع",
    confirm: "موافق",
    noPage: "لا توجد صفحة في هذا العنوان",
    pageFailed: "تعذر تحميل الصفحة. تحقق من تشغيل خادم التطبيق ثم أعد المحاولة",
    retry: "إعادة المحاولة",
    pressAgain: "اضغط رجوع مرة أخرى للخروج",
    scanHint: "ضع الرمز داخل الإطار",
    wifiTitle: "Wi-Fi",
    wifiSettings: "افتح إعدادات Wi-Fi في هذا الجهاز واتصل بشبكة المسجل ثم عد إلى هذه الصفحة",
  },
  lv: {
    cancel: "Atcelt",
    back: "Atpakaļ",
    confirm: "Labi",
    noPage: "Šajā adresē nav lapas.",
    pageFailed: "Neizdevās ielādēt lapu. Pārbaudiet, vai lietotnes serveris darbojas, un mēģiniet vēlreiz.",
    retry: "Mēģināt vēlreiz",
    pressAgain: "Lai izietu, vēlreiz nospiediet Atpakaļ",
    scanHint: "Turiet kodu rāmī",
    wifiTitle: "Wi-Fi",
    wifiSettings:
      "Atveriet šīs ierīces Wi-Fi iestatījumus, savienojieties ar reģistratora tīklu un atgriezieties šajā lapā.",
  },
};

/** What the phone itself says; its language is fixed until the application restarts. */
export const text = texts[getLocale()] ?? en;

/** A text that may depend on the catalogue in use. */
export const textOf = (given: string | (() => string) = "") => (typeof given === "function" ? given() : given);
