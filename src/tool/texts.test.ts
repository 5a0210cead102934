import dayjs from "dayjs";
import Locale from "vant/es/locale";
import { beforeEach, expect, test, vi } from "vitest";

let texts: typeof import("./texts.ts");
beforeEach(async () => {
  vi.resetModules();
  texts = await import("./texts.ts");
});

test.each([
  ["en", "Setup succeeded", "Confirm", "March"],
  ["zh", "设置成功", "确认", "三月"],
  ["en-US", "Setup succeeded", "Confirm", "March"],
  ["ru", "Настройка выполнена", "Подтвердить", "март"],
  ["zh-TW", "设置成功", "確認", "March"],
  ["tw", "設定成功", "確認", "三月"],
  ["es", "Ajuste guardado", "Confirmar", "marzo"],
  ["pt-PT", "Configuração salva", "Confirmar", "março"],
  ["vi", "Cài đặt thành công", "Xác nhận", "tháng 3"],
  ["th", "ตั้งค่าสำเร็จ", "ยืนยัน", "มีนาคม"],
  ["ar", "تم الضبط بنجاح", "تأكيد", "مارس"],
  ["lv", "Iestatījums saglabāts", "Apstiprināt", "marts"],
  ["fr", "设置成功", "Confirm", "March"],
  ["", "设置成功", "Confirm", "March"],
])(
  "language %j brings its texts, the components' texts and the dates, as far as each has it",
  async (code, ...expected) => {
    await texts.setLanguage(code);
    expect([texts.t("toast[1]"), Locale.messages().confirm, dayjs("2025-03-09").format("MMMM")]).toEqual(expected);
    expect(dayjs("2025-03-09 08:05").format("YYYY-MM-DD HH:mm")).toBe("2025-03-09 08:05");
  },
);

test.each([
  ["11", "ru", "Тест", 25],
  ["1", "ru", "Демо", 56],
  ["11", "en", "analog trigger", 56],
])("edition %s in %s has its own wording", async (versionType, code, title, inputs) => {
  const { startQuery } = await import("./startQuery.ts");
  startQuery.versionType = versionType;
  await texts.setLanguage(code);
  expect([texts.t("AnalogTrigger.navTitle"), texts.list("ConfigConst.AlarmInfo").length]).toEqual([title, inputs]);
});

test("lists of the start keep its language, whether they are asked for before or after it is loaded", async () => {
  const { atStart, list, setLanguage, t } = texts;
  const days = atStart(() => list("Dst.week"));
  await setLanguage("");
  const states = atStart(() => list("newWork.columns[8]"));
  await setLanguage("en");
  expect([days[0], days.length, states[1], t("Dst.week[0]")]).toEqual(["星期日", 7, "在线", "Sunday"]);
});
