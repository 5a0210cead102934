// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { loadTexts, t } from "../texts.ts";
import PickerVal from "./PickerVal.vue";
import WheelPicker from "./WheelPicker.vue";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

const wheel = "#components-WheelPicker-";

// The value may be a string or a number: "2" opens at position 2. A position past the end (3 of
// three items), a negative one, text that is no number and an empty range all fall back to 0.
test.each([
  [["a", "b", "c"], "2", 2],
  [["a", "b", "c"], 3, 0],
  [["a", "b", "c"], -1, 0],
  [["a", "b", "c"], "x", 0],
  [[], 1, 0],
])("A wheel over %j opened at %j stands on %i", async (range, value, position) => {
  const onConfirm = vi.fn();
  const { tap, props } = mounted(WheelPicker, { visible: false, range, value, onConfirm });
  // The wheel is mounted hidden and shown afterwards, so this covers the start position that is
  // taken on opening, not just the one taken on mounting.
  props.visible = true;
  await nextTick();
  await tap(`${wheel}btn-confirm`);
  await nextTick();
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(position);
});

test("A cancelled turn of the wheel is forgotten, and the owner closes the wheel", async () => {
  const [onConfirm, onCancel] = [vi.fn(), vi.fn()];
  const { tap, props } = mounted(WheelPicker, { visible: true, range: ["a", "b", "c"], value: 1, onConfirm, onCancel });
  await tap(`${wheel}item-2`);
  await tap(`${wheel}btn-cancel`);
  // True means that the wheel has used up the back press, so the page stays. It counts as a
  // cancel, like the button and the mask, which makes three.
  expect(phone.page.backPress?.()).toBe(true);
  await tap(`${wheel}mask`);
  expect(onCancel).toHaveBeenCalledTimes(3);
  // Cancelling only reports to the owner; the wheel stays up until visible is set to false. From
  // then on a back press is no longer taken by it.
  props.visible = false;
  await nextTick();
  expect(phone.page.backPress?.()).toBe(false);
  props.visible = true;
  await nextTick();
  // Item 2 was tapped before the cancel, yet confirming at once after reopening gives 1, the
  // position from the value prop.
  await tap(`${wheel}btn-confirm`);
  await nextTick();
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(1);
});

test("A picker row shows the choice of its value and reports another one", async () => {
  const onChange = vi.fn();
  const list = [
    { text: "One", value: 1 },
    { text: "Two", value: 2 },
  ];
  const { tap, find, props } = mounted(PickerVal, { list, value: "1", mode: "selector", disabled: true, onChange });
  const row = "#pages-components-picker-val-";
  await tap(`${row}btn-picker`);
  expect(document.querySelector(`${wheel}item-1`)).toBeNull();

  props.disabled = false;
  await nextTick();
  // The value is the string "1" and the entry holds the number 1, so the match must not depend on
  // the type.
  expect(find(`${row}lang-selected`).textContent).toBe("One");
  await tap(`${row}btn-picker`);
  await tap(`${wheel}item-1`);
  await tap(`${wheel}btn-confirm`);
  await nextTick();
  // In selector mode the wheel's position is translated to the entry's value: position 1 is
  // reported as 2.
  expect(onChange).toHaveBeenLastCalledWith(2);
  expect(find(`${row}lang-selected`).textContent).toBe("Two");

  // No entry has the value 7, so the row shows the prompt to choose instead of a stale text.
  props.value = "7";
  await nextTick();
  expect(find(`${row}lang-selected`).textContent).toBe(t("popup.choose"));

  // In a mode other than selector the row shows the value itself and reports the bare position:
  // item 1 gives 1, not the 2 of its entry.
  Object.assign(props, { mode: "other", value: "as it is" });
  await nextTick();
  expect(find(`${row}lang-selected`).textContent).toBe("as it is");
  await tap(`${row}btn-picker`);
  await tap(`${wheel}item-1`);
  await tap(`${wheel}btn-confirm`);
  await nextTick();
  expect(onChange).toHaveBeenLastCalledWith(1);
  expect(find(`${row}lang-selected`).textContent).toBe("1");
});
