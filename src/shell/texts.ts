import { createCatalogue, type TextKey, type Texts } from "../ui/catalogue.ts";
import type en from "./texts/en.ts";

type ShellTexts = Texts<typeof en>;
/** The key of one text: "login.inputPwd", "permission.30002". */
export type ShellText = TextKey<typeof en>;

const catalogue = createCatalogue<typeof en>();

type Loader = (versionType?: number) => Promise<{ default: ShellTexts }>;

/** Worded as in Brazil. */
const portuguese: Loader = () => import("./texts/pt.ts");
const files: Record<string, Loader> = {
  en: () => import("./texts/en.ts"),
  ru: (versionType) => (versionType === 11 ? import("./texts/ru-11.ts") : import("./texts/ru.ts")),
  "zh-Hans": () => import("./texts/zh-Hans.ts"),
  "zh-Hant": () => import("./texts/zh-Hant.ts"),
  es: () => import("./texts/es.ts"),
  vi: () => import("./texts/vi.ts"),
  th: () => import("./texts/th.ts"),
  ar: () => import("./texts/ar.ts"),
  lv: () => import("./texts/lv.ts"),
  pt: portuguese,
  "pt-BR": portuguese,
  "pt-PT": () => import("./texts/pt-PT.ts"),
};
let current = "en";

export const { t } = catalogue;

/** The text of a key, or the given text when the catalogue has none. */
export function tOr(key: ShellText, fallback: string): string {
  const text = t(key);
  return text && text !== key ? text : fallback;
}

/** Loads the texts of a language; call it before the first page is created. Languages without texts show English. */
export async function loadTexts(languageCode: string, versionType?: number): Promise<void> {
  const load = files[languageCode] ?? files.en;
  if (load) catalogue.use((await load(versionType)).default);
  current = languageCode;
}

/** The code that was loaded last, as the phone gave it. */
export const languageCode = () => current;
