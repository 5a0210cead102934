import { ref } from "vue";
import { createCatalogue, type Texts } from "../ui/catalogue.ts";
import { setKitLocale } from "../ui/locale/kitLocale.ts";
import { getQueryString } from "./startQuery.ts";
import { setDateLocale } from "./texts/dateLocale.ts";
import type en from "./texts/en.ts";

const { use, t, list } = createCatalogue<typeof en>();

export { list, t };

/** The names of a family's texts, for a page that gives the family once. */
export type TextName<Family extends keyof typeof en> = {
  [Name in keyof (typeof en)[Family] & string]: (typeof en)[Family][Name] extends string ? Name : never;
}[keyof (typeof en)[Family] & string];

type Loader = () => Promise<{ default: Texts<typeof en> }>;

/** Also for the languages that have no catalogue. */
const chinese: Loader = () => import("./texts/zh.ts");
/** Edition 11 has Russian texts of its own. */
const getLangRu = (versionType?: string): ReturnType<Loader> =>
  versionType === "11" ? import("./texts/ru-11.ts") : import("./texts/ru.ts");
const messages: Record<string, Loader> = {
  zh: chinese,
  ru: () => getLangRu(getQueryString("versionType")),
  en: () => import("./texts/en.ts"),
  th: () => import("./texts/th.ts"),
  tw: () => import("./texts/tw.ts"),
  es: () => import("./texts/es.ts"),
  vi: () => import("./texts/vi.ts"),
  // Also for "pt-PT" and "pt-BR", as every code with a region falls back to its language.
  pt: () => import("./texts/pt.ts"),
  ar: () => import("./texts/ar.ts"),
  lv: () => import("./texts/lv.ts"),
};

/** The language code in use, as the shell gave it. */
export const locale = ref("");

/** The lists that wait for the first language. */
let waiting: (() => void)[] | undefined = [];

/** Loads a language with the components' own texts and the dates. The first page waits for the first call. */
export async function setLanguage(code: string) {
  const load = messages[code] ?? messages[code.split("-")[0] ?? ""] ?? chinese;
  const [texts] = await Promise.all([load(), setKitLocale(code), setDateLocale(code)]);
  use(texts.default);
  locale.value = code;
  for (const fill of waiting ?? []) fill();
  waiting = undefined;
}

/** A list in the language of the start, whether its module loads before or after the texts. */
export function atStart(read: () => readonly string[]): readonly string[] {
  const items: string[] = [];
  const fill = () => void items.push(...read());
  if (waiting) waiting.push(fill);
  else fill();
  return items;
}
