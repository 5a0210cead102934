// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { defineComponent, h, nextTick, reactive } from "vue";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { mounted } from "../../../../test/mounted.ts";
import CustomCalculatorInput from "./CustomCalculatorInput.vue";
import CustomSelectInput from "./CustomSelectInput.vue";
import type { OptionId } from "./options.ts";
import { providePopupInputs } from "./popupInputs.ts";
import SinglePicker from "./SinglePicker.vue";

/**
 * The ids are the texts "1" to "3", while the form starts with the number 2, so the tests also
 * cover ids that match loosely.
 */
const doors = ["Front", "Middle", "Rear"].map((label, index) => ({ label, id: String(index + 1) }));

/**
 * Puts a keypad field and a list field on one page, both bound to `form`, which a test may read or
 * change directly. `more` is spread last and so can override the keypad's props.
 */
async function openForm(width: string | number, more = {}) {
  const form = reactive({ width, door: 2 as OptionId, doors });
  // Called inside the render function, so that reading `form[key]` there makes a later change of
  // the form render the inputs anew.
  const bind = (key: "width" | "door") => ({
    modelValue: form[key],
    "onUpdate:modelValue": (value: OptionId) => Object.assign(form, { [key]: value }),
  });
  const page = await openCanvasPage(
    defineComponent(() => {
      // Must run in the setup of a parent, since the inputs inject the registry. Their types 1 and
      // 2 differ, which is what lets one close the other.
      providePopupInputs();
      return () => [
        h(CustomCalculatorInput, { ...bind("width"), defaultLabel: "Width", type: 1, ...more }),
        h(CustomSelectInput, { ...bind("door"), label: "Door", type: 2, selectDataList: form.doors }),
      ];
    }),
  );
  const press = async (keys: string) => {
    // One letter stands for a key with a longer label; any other character is the label itself.
    const names: Record<string, string> = { D: "Delete", C: "Clear All", S: "Confirm" };
    for (const key of keys) await page.click(".keypad button", names[key] ?? key);
  };
  return { ...page, form, press, typed: () => document.querySelector(".keypad b")?.textContent };
}

// A fourth digit is dropped, and so is a 7 after "160.5". Three deletions leave "16" of that, so 7
// then gives "167". Delete on an empty text does no harm. Confirm cuts to a whole number, and an
// empty text gives "0".
test.each([
  ["", "1234", "123", "123"],
  [0, "5", "05", "5"],
  ["", "1.5", "1.5", "1"],
  ["12", "CD", "", "0"],
  ["", ".5", ".5", "0"],
  [160.5, "7", "160.5", "160"],
  [160.5, "DDD7", "167", "167"],
])("the keypad on %j shows after %s the text %j and confirms %s", async (width, keys, typed, confirmed) => {
  const page = await openForm(width);
  await page.open("Width");
  await page.press(keys);
  // The field itself still shows the old value here, as typing changes only the keypad's text.
  expect([page.typed(), page.value("Width")]).toEqual([typed, String(width)]);
  await page.press("S");
  expect(page.form.width).toBe(confirmed);
});

test("a page can refuse an entry that is no number, and a disabled field never opens", async () => {
  const page = await openForm("12", { noNumber: "" });
  await page.enter("Width", ".5");
  expect(page.form.width).toBe("");
  // `typed` searches the whole document, so the first page goes before the second opens.
  page.close();

  const disabled = await openForm("0.0029", { disabled: true });
  await disabled.open("Width");
  expect([disabled.typed(), disabled.value("Width")]).toEqual([undefined, "0.0029"]);
});

test("opening an input closes the others, and a closed keypad keeps its text until the value changes", async () => {
  const page = await openForm("1");
  await page.open("Width");
  await page.press("2");
  await page.open("Door");
  // Opening the list has closed the keypad, so there is no key to click.
  await expect(page.press("3")).rejects.toThrow();
  await page.open("Width");
  expect([document.querySelector(".option"), page.typed(), page.form.width]).toEqual([null, "12", "1"]);
  // A value from outside replaces the kept "12", and only its whole part is shown: 45.7 becomes
  // "45".
  page.form.width = 45.7;
  await page.pass(0);
  expect(page.typed()).toBe("45");
});

test("the list matches ids loosely, changes the value on Confirm only, and follows a new list", async () => {
  const page = await openForm("");
  const marked = () => document.querySelector(".option.marked")?.textContent;
  await page.open("Door");
  await page.click(".option", "Rear");
  await page.click("button", "Cancel");
  await page.open("Door");
  expect([marked(), page.value("Door"), page.form.door]).toEqual(["Middle", "Middle", 2]);
  await page.choose("Door", "Rear");
  expect([page.value("Door"), page.form.door]).toEqual(["Rear", "3"]);

  // Without id "3" the field falls back to the first label, but the form keeps "3", as nobody has
  // confirmed anything.
  page.form.doors = doors.slice(0, 2);
  await page.pass(0);
  expect([page.value("Door"), page.form.door]).toEqual(["Front", "3"]);
});

// Rows are 60 px high, so the border between the second and third lies at 90: 95 snaps on to 120,
// 89 back to 60.
test.each([
  [95, "Rear", 120],
  [89, "Middle", 60],
])("the wheel that stops at %i px chooses %s", async (offset, label, snapped) => {
  const chosen: OptionId[] = [];
  const picker = mounted(SinglePicker, {
    pickerData: doors,
    modelValue: 1,
    "onUpdate:modelValue": chosen.push.bind(chosen),
  });
  const wheel = picker.find(".wheel");
  expect(wheel.scrollTop).toBe(1);
  wheel.scrollTop = offset;
  wheel.dispatchEvent(new Event("scrollend"));
  await nextTick();
  expect([picker.texts(".marked"), wheel.scrollTop]).toEqual([[label], snapped]);
  // Exactly one id may arrive, so neither mounting nor snapping emits one of its own.
  expect(chosen).toEqual([doors.find((door) => door.label === label)?.id]);
});
