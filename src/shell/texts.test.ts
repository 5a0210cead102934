/*
 * Checks which texts a language code and edition load, and what is shown when a language or key is
 * absent.
 */
import { expect, test } from "vitest";
import { languageCode, loadTexts, type ShellText, t, tOr } from "./texts.ts";

test("a language without texts shows English, and a look-up with a default never shows a key", async () => {
  await loadTexts("ru");
  expect(t("errMsg.code1003")).toBe("Пользователь не существует");
  expect(t("log.ver16.0")).toBe("Общие");
  // No texts exist for this code, so the English ones load, yet languageCode still gives the code
  // that was asked for.
  await loadTexts("de");
  expect([languageCode(), t("me.logout")]).toEqual(["de", "Log out"]);
  expect(tOr("common.scan", "Scan")).toBe("Scan with the camera");
  expect(tOr("common.gone" as ShellText, "Scan")).toBe("Scan");
});

// Only plain Russian has a separate wording for edition 11.
test.each([
  ["pt-PT", 11, "login.inputPwd", "Palavra-passe"],
  ["pt-PT", 11, "login.setServerIp", "Endereço do servidor"],
  ["pt-BR", 11, "login.inputPwd", "Senha"],
  ["zh-Hant", 11, "me.language", "語言"],
  ["ru", 11, "lowPower.deviceLow", "Низкий заряд устройства"],
  ["ru", 1, "lowPower.deviceLow", "Устройство в режиме энергосбережения"],
] as const)("%s of edition %i words %s", async (code, versionType, key, text) => {
  await loadTexts(code, versionType);
  expect(t(key)).toBe(text);
});
