// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useAppStore } from "../app/appStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { loadTexts } from "../texts.ts";
import BottomToolbar from "./BottomToolbar.vue";
import IpPopup from "./IpPopup.vue";
import TestSetting from "./TestSetting.vue";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

// An empty field and a typed "0" both end as 2 s, while "5" ends as the number 5, so zero counts
// as no delay given.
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
  expect(useAppStore().window.isTestMode).toEqual({ isTest: "1", delayTime });
  expect(onDialogConfirm).toHaveBeenCalledOnce();
});

// The address handed to `onChange` already ends in its port, as in "…:8080", and the port comes a
// second time as a string of its own. A caller that joins the two would get the port twice.
test("A server of the built-in list brings its port", async () => {
  const onChange = vi.fn();
  const { tap, texts } = mounted(IpPopup, { onChange });
  await tap(".row button");
  expect(texts("li")).toHaveLength(7);
  await tap("li:last-child button");
  expect(texts("output")).toEqual([expect.stringMatching(/:8080$/), "8080"]);
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ ip: expect.stringMatching(/:8080$/), port: "8080" });
});

// `redirectTo` swaps the current page for the new one, so the selection has to live in the user
// store to outlast this toolbar. The closing `find` is a check too, because it throws when nothing
// matches.
test("The bottom bar replaces the page and keeps the selection", async () => {
  const { tap, find } = mounted(BottomToolbar);
  await tap("#src-components-Toolbar-btn-item-1");
  expect([phone.moves, useUserStore().toolbarTarget]).toEqual([["redirectTo /pages/operations/index"], "operation"]);
  find("#src-components-Toolbar-icon-selected-1");
});
