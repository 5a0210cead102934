// @vitest-environment happy-dom

import { expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { loadTexts, t } from "../texts.ts";
import CustomPicker from "./CustomPicker.vue";

test("A language is set only when the user agrees to the restart", async () => {
  await loadTexts("en");
  const phone = useFakePhone();
  phone.locale = "ru";
  phone.modalAnswer = false;
  const { tap, find } = mounted(CustomPicker, { popubShow: true });
  // The modal's answer is preset to a refusal, so this tap must ask and still leave the phone at
  // "ru". A picker that set the language before asking would fail here.
  await tap("#src-components-Picker-btn-locale-item-2");
  expect(phone.modals[0]?.content).toBe(t("index.language-change-confirm"));
  expect(phone.locale).toBe("ru");
  find("#src-components-Picker-icon-selected-2");

  phone.modalAnswer = true;
  await tap("#src-components-Picker-btn-locale-item-2");
  // The locale may change only after the tap has resolved, so the expectation is retried until it
  // holds.
  await vi.waitFor(() => expect(phone.locale).toBe("zh-Hans"));
});
