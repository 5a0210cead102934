import { expect, test } from "vitest";
import en from "./en.ts";
import ru from "./ru.ts";
import ru11 from "./ru-11.ts";
import zh from "./zh.ts";

test.each([
  ["en", en],
  ["zh", zh],
  ["ru", ru],
  ["ru-11", ru11],
])("pages turn texts of the catalogue %s back into codes", (_, texts) => {
  const functions = [...texts.ConfigConst.columnCom, ...texts.ConfigConst.newColumnCom];
  expect(new Set(functions).size).toBe(121);
  expect(new Set(texts.serveInfo.columns3).size).toBe(10);
  expect([texts.PTZInfo.columnShowItem, texts.PTZInfo.callJSResult]).toEqual([functions[2], functions[2]]);

  const { toast, channelInfo } = texts.AlarmInfoTwo;
  expect([toast[1], `${channelInfo}8`]).toEqual([channelInfo, texts.alarmInfo.channelColumn[7]]);
  expect([channelInfo.split(" ").length, texts.dsm.button[4].split(" ").length]).toEqual([2, 2]);
});
