import { expect, test } from "vitest";
import { languageCode, loadTexts, type ShellText, t, tOr } from "./texts.ts";

test("a language without texts shows English, and a look-up with a default never shows a key", async () => {
  await loadTexts("ru");
  expect(t("errMsg.code1003")).toBe("Пользователь не существует");
  expect(t("log.ver16.0")).toBe("Общие");
  await loadTexts("pt-BR");
  expect([languageCode(), t("me.logout")]).toEqual(["pt-BR", "Log out"]);
  expect(tOr("common.scan", "Scan")).toBe("Scan with the camera");
  expect(tOr("common.gone" as ShellText, "Scan")).toBe("Scan");
});
