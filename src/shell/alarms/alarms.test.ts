// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { loadTexts, t } from "../texts.ts";
import AlarmList from "./AlarmList.vue";
import AlarmSubscription from "./AlarmSubscription.vue";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("one ticked alarm is handled on its own page, several in a sheet", async () => {
  const id = "#src-views-alarmInfo-";
  const { tap, texts } = mounted(AlarmList);
  const taps = async (...controls: string[]) => {
    for (const control of controls) await tap(id + control);
  };
  phone.title = "registered";
  // A load without a title must leave the one the page was registered with.
  phone.page.load?.({});
  expect(phone.title).toBe("registered");
  phone.page.load?.({ title: "Speeding" });
  expect(phone.title).toBe("Speeding");

  // The first two taps find nothing ticked and each give a toast. With one alarm ticked the same
  // buttons give no further toast and open no sheet.
  await taps("btn-process", "btn-quickProcess", "checkbox-item-3", "btn-quickProcess", "btn-process");
  expect(phone.toasts).toEqual([t("alarm.tickFirst"), t("alarm.tickFirst")]);
  expect(texts(`${id}btn-popupConfirm`)).toEqual([]);
  await taps("radio-selectAll", "checkbox-item-0", "radio-selectAll", "btn-process");
  // Nineteen ticks remain, so processing now opens the sheet. The single move in the list still
  // comes from the one ticked alarm before.
  expect(texts(".van-checkbox[aria-checked=true]")).toHaveLength(19);
  expect(texts(`${id}btn-popupConfirm`)).toHaveLength(1);
  expect(phone.moves).toEqual(["navigateTo /pagesG/views/webView/index?path=alarmDeal&type=single"]);
});

test("the four blocks of the subscription share one group", async () => {
  const { tap, texts } = mounted(AlarmSubscription);
  // The 28 items are seven in each of the four blocks. As the blocks share one group, closing the
  // last of them hides the items of all.
  expect(texts("[id*=btn-alarm-item]")).toHaveLength(28);
  await tap("[id$=btn-group-toggle-3]");
  expect(texts("[id*=btn-alarm-item]")).toEqual([]);
});
