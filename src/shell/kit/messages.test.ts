/*
 * Checks how numeric codes become texts and how replies and overlays drive the phone's dialogs.
 * The fake phone is renewed before each test and records the toasts and the loading state that the
 * assertions read back. Expected texts are looked up with t, not spelled out, so rewording a
 * translation breaks nothing here.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { loadTexts, t } from "../texts.ts";
import { errorMsg, getErrMsg } from "./errorTexts.ts";
import { handleRequestResult, openLoading } from "./messages.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("A failure code has a text; a code without one reads as 400", () => {
  expect(errorMsg(1003)).toBe(t("errMsg.code1003"));
  expect(errorMsg(673)).toBe(t("permission.673"));
  expect([errorMsg(12345), errorMsg()]).toEqual([t("errMsg.code400"), t("errMsg.code400")]);
  expect([getErrMsg(998), getErrMsg(5)]).toEqual([t("errMsg.err4"), t("errMsg.err2")]);
  expect(getErrMsg(-1)).toBe(`[${t("errMsg.err3")}]\n[${t("errMsg.err4")}]\n[${t("errMsg.err1")}]`);
});

test("A JSON reply gives its data, or a toast that tells what is wrong", () => {
  const callback = vi.fn();
  handleRequestResult({ statusCode: 200, data: { code: 200, data: [1] } }, callback, { page: 2 });
  expect(callback).toHaveBeenCalledExactlyOnceWith([1], { page: 2 });
  handleRequestResult({ statusCode: 200, data: { code: 1014 } }, callback);
  handleRequestResult({ statusCode: 502, data: null }, callback);
  // With HTTP status 200 the code in the body picks the text, here 1014. With status 502 the body
  // isn't consulted and 997 stands in for its code.
  expect(phone.toasts).toEqual([t("errMsg.code1014"), t("errMsg.code997")]);
  expect(callback).toHaveBeenCalledOnce();
});

test("A loading overlay ends by itself, but never one that was opened after it", () => {
  vi.useFakeTimers();
  openLoading("open");
  vi.advanceTimersByTime(10_000);
  openLoading("open", 20);
  // The first overlay was due to end at 15 s. The second began at 10 s with 20 s of its own, so it
  // has to outlast that moment and end at 30 s; the clock now stands at 29.999 s.
  vi.advanceTimersByTime(19_999);
  expect(phone.loading).toBe(true);
  vi.advanceTimersByTime(1);
  expect(phone.loading).toBe(false);
  openLoading("open");
  openLoading("close");
  expect(phone.loading).toBe(false);
});
