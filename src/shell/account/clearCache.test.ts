/*
 * Checks the size texts and the whole clearing against a fake phone that starts each test with one
 * stored value and one secret. The phone's preset modal answer stands for the user's choice, and
 * its toasts and loading flag show how a run ended. Sizes are compared as the user reads them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { loadTexts, t } from "../texts.ts";
import { formatSize, getCacheSize, startCleanCache } from "./clearCache.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  await loadTexts("en");
  phone = useFakePhone();
  phone.stored.set("hapticEnabled", "true");
  phone.secrets.set("httpInfo", "{}");
});

test.each([
  [0, "0B"],
  [1023, "1023B"],
  [1536, "1.50KB"],
  [1024 ** 2, "1.00MB"],
  [1.5 * 1024 ** 3, "1.50GB"],
  [2 * 1024 ** 4, "2048.00GB"],
])("%i bytes read %s", async (bytes, text) => {
  phone.cacheSize = bytes;
  expect(await getCacheSize()).toBe(text);
  // Zero reads "0.00B" here, so the short "0B" above comes from getCacheSize, which formats only
  // from 1024 bytes on.
  expect(formatSize(0)).toBe("0.00B");
});

test("A confirmed clearing empties cache, storage and credentials, and shows both sizes", async () => {
  phone.cacheSize = 1536;
  phone.modalAnswer = false;
  await startCleanCache();
  // After the refusal the one stored value is still there.
  expect([phone.modals[0]?.content, phone.stored.size]).toEqual([t("cache.ask", { size: "1.50KB" }), 1]);

  phone.modalAnswer = true;
  await startCleanCache();
  expect([phone.stored.size, phone.secrets.size, phone.loading]).toEqual([0, 0, false]);
  expect(phone.toasts).toEqual([t("cache.cleared", { before: "1.50KB", after: "0B" })]);
});

test("A failure ends the overlay and is told", async () => {
  // Fails only once, so the second run gets as far as its dialog, which then rejects and counts as
  // cancelled.
  vi.spyOn(phone.stored, "clear").mockImplementationOnce(() => {
    throw new Error("locked");
  });
  await startCleanCache();
  phone.modalAnswer = Promise.reject(new Error("no window"));
  await startCleanCache();
  expect([phone.toasts, phone.loading]).toEqual([[t("cache.failed"), t("cache.cancelled")], false]);
});
