// @vitest-environment happy-dom
import { Stepper } from "vant";
import { expect, test } from "vitest";
import { nextTick } from "vue";
import { mounted } from "../../test/mounted.ts";
import { installNumberFields } from "./numberFields.ts";

// Once for both tests: the listeners sit on the window, so they also hear the fields mounted
// later.
installNumberFields();

test.each([
  ["7,5", 7.5],
  ["\u0667\u066b\u0665", 7.5], // Arabic
  ["\u06f7\u066b\u06f5", 7.5], // Persian
  ["\u0e57.\u0e55", 7.5], // Thai
  ["\uff0d\uff17\uff0e\uff15", -7.5], // full width
])("a number field takes '%s' as %d, once it is complete", async (typed, number) => {
  const taken: unknown[] = [];
  const { find } = mounted(Stepper, {
    modelValue: 1,
    min: -9,
    "onUpdate:modelValue": (value: unknown) => taken.push(value),
  });
  const field = find("input") as HTMLInputElement;
  // Types as a composing keyboard does: the field holds "7", then "7,", then "7,5", with an event
  // for each.
  for (let length = 1; length <= typed.length; length++) {
    field.value = typed.slice(0, length);
    field.dispatchEvent(new InputEvent("input", { bubbles: true, isComposing: true }));
    await nextTick();
  }
  expect(taken).toEqual([]);
  // The end of composing makes the guard send an ordinary input event, so the Stepper reads the
  // whole number once.
  field.dispatchEvent(new Event("compositionend", { bubbles: true }));
  await nextTick();
  expect(taken).toEqual([number]);
});

test("a letter typed into a number goes, and the next digit stands where it was", () => {
  const field = mounted(Stepper, { modelValue: 1234, integer: true }).find("input") as HTMLInputElement;
  field.setSelectionRange(2, 2);
  for (const typed of ["x", "9"]) {
    const caret = Number(field.selectionEnd);
    field.value = field.value.slice(0, caret) + typed + field.value.slice(caret);
    // Setting the value moves the caret, so it is put where typing leaves it: "12x34" loses its x,
    // two digits stay behind the caret, and the 9 makes "12934".
    field.setSelectionRange(caret + 1, caret + 1);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  }
  expect(field.value).toBe("12934");
});
