import { ref, shallowRef } from "vue";
import { createCatalogue, type TextKey, type Texts } from "../../ui/catalogue.ts";
import { setKitLocale } from "../../ui/locale/kitLocale.ts";
import type en from "./en.ts";

export type OnlineTexts = Texts<typeof en>;
export type OnlineText = TextKey<typeof en>;

const onlineI18n = createCatalogue<typeof en>();
export const { t, list } = onlineI18n;

type Loader = (versionType: string) => Promise<{ default: OnlineTexts }>;

/** Also for the languages that have no catalogue. */
const english: Loader = () => import("./en.ts");
/** Worded as in Brazil. */
const portuguese: Loader = () => import("./pt.ts");
const onlineMessages: Record<string, Loader> = {
  zh: () => import("./zh.ts"),
  ru: (versionType) => (versionType === "11" ? import("./ru-11.ts") : import("./ru.ts")),
  en: english,
  tw: () => import("./tw.ts"),
  es: () => import("./es.ts"),
  vi: () => import("./vi.ts"),
  th: () => import("./th.ts"),
  ar: () => import("./ar.ts"),
  lv: () => import("./lv.ts"),
  pt: portuguese,
  "pt-BR": portuguese,
  "pt-PT": () => import("./pt-PT.ts"),
};

/** The language code, as the shell gave it. */
export const locale = ref("zh");
const loaded = shallowRef<OnlineTexts>();

/** Before the first page is created. */
export async function setLanguage(code: string, versionType = "") {
  locale.value = code;
  const kitCode = code === "ar" || code === "lv" ? "en" : code;
  const [texts] = await Promise.all([(onlineMessages[code] ?? english)(versionType), setKitLocale(kitCode)]);
  loaded.value = texts.default;
  onlineI18n.use(texts.default);
}

/** The whole catalogue of the language in use, for those who read it by bits and codes. */
export const currentCatalogue = () => loaded.value as OnlineTexts;

/** The text of a platform's result code; none for a code that isn't known. */
export const errorText = (code: number): string | undefined =>
  Reflect.get(currentCatalogue().permission.errorMsg, code);
