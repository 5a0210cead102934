/** The languages that the application offers, and those whose texts a phone set to them gets. */
const codes = ["en", "zh-Hans", "zh-Hant", "ru", "es", "pt", "pt-PT", "pt-BR", "th", "vi", "ar", "lv"];

/** Kept through the clearing of the store, as a phone keeps its language. */
export const localeKey = "phone:locale";

function toCode(language: string): string | undefined {
  const [name, ...parts] = language.toLowerCase().split("-");
  if (name === "zh") return parts.some((part) => ["hant", "tw", "hk", "mo"].includes(part)) ? "zh-Hant" : "zh-Hans";
  if (name === "pt" && parts.length) return parts.includes("br") ? "pt-BR" : "pt-PT";
  return codes.find((code) => code === name);
}

function chosen() {
  try {
    return localStorage.getItem(localeKey);
  } catch {
    return null;
  }
}

/** The chosen language, else the first of the browser's languages that the application has. */
export function getLocale(): string {
  return chosen() ?? navigator.languages.map(toCode).find(Boolean) ?? "en";
}

export function setLocale(code: string) {
  if (code === "auto") localStorage.removeItem(localeKey);
  else localStorage.setItem(localeKey, code);
  location.reload();
}
