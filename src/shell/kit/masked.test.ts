import { beforeEach, expect, test, vi } from "vitest";
import { type EffectScope, effectScope } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { latest } from "../../ui/latest.ts";
import { loadTexts, t } from "../texts.ts";
import { useMasked } from "./masked.ts";

let phone: ReturnType<typeof useFakePhone>;
let view: EffectScope;
let masked: ReturnType<typeof useMasked>;
beforeEach(async () => {
  await loadTexts("en");
  vi.useFakeTimers();
  phone = useFakePhone();
  view = effectScope();
  masked = view.run(useMasked) as typeof masked;
});

const after = (ms: number, reply: string) => new Promise<string>((resolve) => setTimeout(resolve, ms, reply));

test.each([
  ["is silent", () => after(20_000, "late"), "late"],
  ["cuts the connection", () => Promise.reject(new Error("cut")), undefined],
])("When the platform %s, the mask ends after 15 s with a message", async (_, request, result) => {
  const reply = masked(request());
  await vi.advanceTimersByTimeAsync(14_999);
  expect([phone.loading, phone.toasts]).toEqual([true, []]);
  await vi.advanceTimersByTimeAsync(1);
  expect([phone.loading, phone.toasts]).toEqual([false, [t("errMsg.noData")]]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await reply).toBe(result);
});

test("An earlier reply neither counts nor ends the newer request's mask, and none counts once the view has gone", async () => {
  const newest = view.run(latest) as ReturnType<typeof latest>;
  const replies = [newest(masked(after(100, "first"))), newest(masked(after(200, "second")))];
  await vi.advanceTimersByTimeAsync(100);
  expect(phone.loading).toBe(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([await Promise.all(replies), phone.loading, phone.toasts]).toEqual([[undefined, "second"], false, []]);

  const last = newest(Promise.resolve("third"));
  view.stop();
  expect(await last).toBeUndefined();
});

test("The mask ends without a message when its view is left", async () => {
  masked(after(20_000, "late"));
  view.stop();
  expect(phone.loading).toBe(false);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(phone.toasts).toEqual([]);
});
