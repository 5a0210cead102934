import { describe, expect, test } from "vitest";
import type { Texts } from "../../ui/catalogue.ts";
import en from "./en.ts";

const catalogues = import.meta.glob(["./*.ts", "!./*.test.ts", "!./dateLocale.ts"], { eager: true, import: "default" });

const flatten = (texts: object, path = ""): [key: string, text: string][] =>
  Object.entries(texts).flatMap(([name, entry]) =>
    typeof entry === "string" ? [[path + name, entry]] : flatten(entry, `${path}${name}.`),
  );
const english = new Map(flatten(en));

describe.each([
  ["en", 56],
  ["es", 56],
  ["lv", 56],
  ["th", 56],
  ["ru", 56],
  ["ru-11", 25],
  ["zh", 25],
  ["tw", 25],
  ["vi", 25],
  ["pt", 25],
  ["ar", 25],
])("the catalogue %s", (name, inputFunctions) => {
  const texts = catalogues[`./${name}.ts`] as Texts<typeof en>;

  test("tells its choices apart, and has the words that pages put together", () => {
    const { columnCom, newColumnCom, AlarmInfo } = texts.ConfigConst;
    expect(new Set([...columnCom, ...newColumnCom].map((text) => text.trim())).size).toBe(121);
    expect(new Set(texts.serveInfo.columns3).size).toBe(10);
    expect(AlarmInfo).toHaveLength(inputFunctions);

    const { toast, channelInfo } = texts.AlarmInfoTwo;
    expect([toast[1], `${channelInfo}8`]).toEqual([channelInfo, texts.alarmInfo.channelColumn[7]]);
    expect(channelInfo.split(" ")).toHaveLength(2);
    expect(texts.dsm.button[4]).toContain("BSD3");
  });

  test("keeps the placeholders, and leaves no sentence in English or Chinese", () => {
    const holes = (text = "") => String(text.match(/\{\w+\}/g));
    const isForeign = (key: string, text: string) =>
      (name !== "zh" && name !== "tw" && /\p{Script=Han}/u.test(text)) ||
      (name !== "en" && text === english.get(key) && / [a-z]+ [a-z]+/.test(text));
    const wrong = flatten(texts).filter(
      ([key, text]) => text === "" || holes(text) !== holes(english.get(key)) || isForeign(key, text),
    );
    expect(wrong).toEqual([]);
  });
});
