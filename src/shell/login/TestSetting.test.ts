// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useAppStore } from "../edition/appStore.ts";
import { loadTexts } from "../texts.ts";
import TestSetting from "./TestSetting.vue";

beforeEach(async () => {
  useFakePhone();
  await loadTexts("en");
});

// An empty delay and a delay of 0 both end up as 2 s, while 5 is taken as typed.
test.each([
  ["", 2],
  ["0", 2],
  ["5", 5],
])("The test mode with the delay %j waits %i s", async (typed, delayTime) => {
  const onDialogConfirm = vi.fn();
  const { tap, type } = mounted(TestSetting, { openTest: true, onDialogConfirm });
  await tap(".van-radio:last-child");
  await type(".van-field input", typed);
  await tap(".van-dialog__confirm");
  // `toEqual` is strict about types here: the mode is kept as the string "1", but the delay must
  // come out as a number although the field yields text.
  expect(useAppStore().window.isTestMode).toEqual({ isTest: "1", delayTime });
  expect(onDialogConfirm).toHaveBeenCalledOnce();
});
