/** The code by which the two web applications know a language. */
export function getLocaleLanguage(locale: string): string {
  if (locale === "zh-Hans") return "zh";
  return locale === "zh-Hant" ? "tw" : locale;
}
