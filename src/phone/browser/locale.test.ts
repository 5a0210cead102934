// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { getLocale, setLocale } from "./locale.ts";

// Each row has the expected code first, then the browser's languages in order of preference.
// German isn't offered, so "de-DE", "es-MX", "en" gives "es", and "de-DE" alone falls back to
// "en".
test.each([
  ["en", "en-GB"],
  ["zh-Hans", "zh-CN"],
  ["zh-Hant", "zh-TW"],
  ["zh-Hant", "zh-Hant-HK"],
  ["ru", "ru-RU"],
  ["pt-BR", "pt-BR"],
  ["pt-PT", "pt-AO"],
  ["pt", "pt"],
  ["lv", "lv-LV"],
  ["es", "de-DE", "es-MX", "en"],
  ["en", "de-DE"],
])("%s for a browser set to %s", (code, ...languages) => {
  vi.spyOn(navigator, "languages", "get").mockReturnValue(languages);
  expect(getLocale()).toBe(code);
});

test("a chosen language holds until the choice goes back to the browser", () => {
  // setLocale reloads the page, which the test must not do; both calls are counted at the end.
  const restart = vi.spyOn(location, "reload").mockReturnValue();
  vi.spyOn(navigator, "languages", "get").mockReturnValue(["th-TH"]);
  setLocale("pt-BR");
  expect(getLocale()).toBe("pt-BR");
  setLocale("auto");
  expect(getLocale()).toBe("th");
  expect(restart).toHaveBeenCalledTimes(2);
});
