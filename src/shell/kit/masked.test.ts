/*
 * Drives masked requests on fake timers and watches the fake phone for the mask and its messages.
 * Each test gets a fresh phone and an effect scope that plays the view, so stopping the scope is
 * leaving the page. Replies are promises timed to fall before or after the mask's 15 seconds.
 */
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
  // The clean-up is registered with onScopeDispose, so this has to run inside the scope.
  masked = view.run(useMasked) as typeof masked;
});

const after = (ms: number, reply: string) => new Promise<string>((resolve) => setTimeout(resolve, ms, reply));

const cut = (ms: number) => after(ms, "").then(() => Promise.reject(new Error("cut")));

test.each([
  ["is silent", 15_000, () => after(20_000, "late"), "late"],
  ["cuts the connection", 100, () => cut(100), undefined],
  ["cuts it late", 15_000, () => cut(20_000), undefined],
])("When the platform %s, the mask ends after %i ms with one message", async (_, end, request, result) => {
  const reply = masked(request());
  // One millisecond short of the end the mask must still stand, which pins the exact moment.
  await vi.advanceTimersByTimeAsync(end - 1);
  expect([phone.loading, phone.toasts]).toEqual([true, []]);
  await vi.advanceTimersByTimeAsync(1);
  expect(phone.loading).toBe(false);
  // Lets the late reply or failure arrive, which must not add a second message.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([await reply, phone.toasts]).toEqual([result, [t("errMsg.noData")]]);
});

test("An earlier reply neither counts nor ends the newer request's mask, and none counts once the view has gone", async () => {
  const newest = view.run(latest) as ReturnType<typeof latest>;
  // The second call takes over the mask, so the first reply at 100 ms can't close it.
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
