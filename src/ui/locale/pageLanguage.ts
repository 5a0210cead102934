/** Tells the browser the language of a start query, by which it picks fonts and the direction of sentences. */
export function setPageLanguage(code: string) {
  document.documentElement.lang = code === "tw" ? "zh-Hant" : code;
}
