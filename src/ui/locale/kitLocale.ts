/*
 * Switches the language of the texts that Vant's components bring themselves. A code is looked up
 * in a table whose rows name a locale and tell how to load it, and the pack is imported only once
 * its language is asked for, then handed to Vant.
 */
import Locale from "vant/es/locale";

type Pack = () => Promise<{ default: object }>;

/** The texts inside Vant's components: pickers, calendars, dialogs whose buttons have no text of their own. */
const KIT_LOCALES: { codes: string[]; name: string; pack: Pack }[] = [
  { codes: ["zh", "zh-CN"], name: "zh-CN", pack: () => import("vant/es/locale/lang/zh-CN") },
  { codes: ["tw", "zh-TW"], name: "zh-TW", pack: () => import("vant/es/locale/lang/zh-TW") },
  { codes: ["ru", "ru-RU"], name: "ru-RU", pack: () => import("vant/es/locale/lang/ru-RU") },
  { codes: ["th", "th-TH"], name: "th-TH", pack: () => import("vant/es/locale/lang/th-TH") },
  { codes: ["es", "es-ES"], name: "es-ES", pack: () => import("vant/es/locale/lang/es-ES") },
  { codes: ["vi", "vi-VN"], name: "vi-VN", pack: () => import("vant/es/locale/lang/vi-VN") },
  { codes: ["pt", "pt-PT", "pt-BR"], name: "pt-BR", pack: () => import("vant/es/locale/lang/pt-BR") },
  { codes: ["ar", "ar-AR"], name: "ar", pack: () => import("./kitArabic.ts") },
  { codes: ["lv", "lv-LV"], name: "lv", pack: () => import("./kitLatvian.ts") },
];
const english = { name: "en-US", pack: (() => import("vant/es/locale/lang/en-US")) as Pack };

export async function setKitLocale(code: string) {
  // Codes must match exactly: "pt-PT" finds the row of "pt-BR", while "fr" finds none and gets
  // English.
  const { name, pack } = KIT_LOCALES.find((row) => row.codes.includes(code)) ?? english;
  // A pack that fails to load rejects here, before Vant's locale is touched.
  Locale.use(name, (await pack()).default);
}
