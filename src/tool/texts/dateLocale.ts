import dayjs from "dayjs";

const pt = () => import("dayjs/locale/pt");

/** The languages of the dates; any other code has English dates, which need no loading. */
const DATE_LOCALES: Record<string, () => Promise<{ default: ILocale }>> = {
  zh: () => import("dayjs/locale/zh-cn"),
  tw: () => import("dayjs/locale/zh-tw"),
  ru: () => import("dayjs/locale/ru"),
  th: () => import("dayjs/locale/th"),
  es: () => import("dayjs/locale/es"),
  vi: () => import("dayjs/locale/vi"),
  pt,
  "pt-PT": pt,
  "pt-BR": pt,
  ar: () => import("dayjs/locale/ar"),
  lv: () => import("dayjs/locale/lv"),
};

export async function setDateLocale(code: string) {
  const pack = await DATE_LOCALES[code]?.();
  dayjs.locale(pack?.default ?? "en");
}
