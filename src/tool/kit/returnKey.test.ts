// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { defineComponent, h } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { router } from "../router.ts";
import { confirmed } from "./confirmed.ts";
import DevicePage from "./DevicePage.vue";
import { goBackOnePage } from "./returnKey.ts";
import ChoiceRow from "./rows/ChoiceRow.vue";

// The sheet is opened before the question, so three presses of Back have three things to undo,
// from the top down.
test("Back answers a question, closes a sheet, and only then leaves the page as its own control does", async () => {
  const options = [{ value: "1", text: "One" }];
  const Page = defineComponent(
    () => () => h(DevicePage, { secondLevel: true }, () => h(ChoiceRow, { label: "Kind", options, modelValue: "1" })),
  );
  const page = await openDevicePage(Page);
  const back = vi.spyOn(router, "back").mockReturnValue();
  // This is also true when the document has no sheet at all, so it says something only once one
  // was opened.
  const isOpen = () => document.querySelector<HTMLElement>(".van-popup--bottom")?.style.display !== "none";
  page.row("Kind").click();
  const answer = confirmed("Really?");
  await page.pass(500);

  // The entries run in order: Back clicks Cancel first, and then `answer` can settle, as false.
  // The sheet under the question stays open.
  expect([goBackOnePage(), await answer, isOpen()]).toEqual([true, false, true]);
  await page.pass(500);
  goBackOnePage();
  await page.pass(500);
  expect([isOpen(), back.mock.calls.length]).toEqual([false, 0]);
  expect([goBackOnePage(), back.mock.calls.length]).toEqual([true, 1]);
  page.close();
  // Closing the page takes its control out of `returns`, so Back finds nothing to do.
  expect(goBackOnePage()).toBe(false);
});
