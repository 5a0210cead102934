// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { defineComponent, h, ref } from "vue";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { installNumberFields } from "../../../ui/numberFields.ts";
import TextRow from "./TextRow.vue";
import TimeRow from "./TimeRow.vue";

installNumberFields();

test("a cancelled choice is forgotten", async () => {
  const time = ref("08:05");
  const take = (value: string) => {
    time.value = value;
  };
  const page = await openDevicePage(
    defineComponent(() => () => h(TimeRow, { label: "From", modelValue: time.value, "onUpdate:modelValue": take })),
  );
  // Had the 11 from the cancelled picker stayed, the second choice would give 11:30 and not 08:30.
  await page.pick("From", "11", "Cancel");
  await page.pick("From", "30");
  expect(time.value).toBe("08:30");
});

// A separator goes before a letter: in "Niño, Peña" the hint names the comma although ñ stands
// earlier. With "^^" as separator a single ^ is refused at the end, as in "99^", but not between
// other characters.
test.each([
  ["Depot 3, Almaty", {}, "Leave out ,"],
  ["Depot 3", {}, ""],
  ["Câmara fría 東", {}, "Leave out â"],
  ["Niño, Peña", {}, "Leave out ,"],
  ["a;b", { type: "password" }, "Leave out ,"],
  ["a,b", { type: "password", free: true }, ""],
  ["10.0.0.1#", { separators: ["~", "#"] }, "Leave out #"],
  ["99^", { separators: ["^^"] }, "Leave out ^"],
  ["9^9", { separators: ["^^"] }, ""],
] as const)("'%s' in a row with %j has the hint '%s'", async (modelValue, props, hint) => {
  await openDevicePage(() => h(TextRow, { label: "Issuing Authority", modelValue, ...props }));
  expect(document.querySelector("[role=alert]")?.textContent ?? "").toContain(hint);
  // `toContain` with an empty hint passes whatever is shown, so for those rows this line is the
  // real check: no alert may exist.
  expect(document.querySelector("[role=alert]") !== null).toBe(hint !== "");
});

// Seven digits for six places give an empty text, not the first six: "013 9304" isn't cut to
// 013930. Without `digits`, `maxlength` doesn't shorten what is typed.
test.each([
  [{}, " internet ", "internet"],
  [{ type: "password" }, " secret ", " secret "],
  [{ decimal: "signed" }, " \u22127,5", "-7.5"],
  [{ decimal: "signed" }, "-.", ""],
  [{ decimal: "unsigned" }, "30,", "30"],
  [{ digits: true, maxlength: 6 }, "013 930", "013930"],
  [{ digits: true, maxlength: 6 }, "013 9304", ""],
  [{ maxlength: 6 }, "zhangwei", "zhangwei"], // on the way to two Chinese letters
] as const)("a row with %j takes '%s' as '%s'", async (props, typed, taken) => {
  const text = ref("");
  const take = (value: string) => {
    text.value = value;
  };
  const page = await openDevicePage(() =>
    h(TextRow, { label: "Access point", ...props, modelValue: text.value, "onUpdate:modelValue": take }),
  );
  await page.type("Access point", typed);
  expect(text.value).toBe(taken);
});

// `letterHint` looks for a lost letter on the recorder's Wi-Fi alone, so Thai letters bring no
// alert here.
test("a platform carries every letter", async () => {
  await openDevicePage(() => h(TextRow, { label: "Name", modelValue: "ประตู" }), { start: { appType: "2" } });
  expect(document.querySelector("[role=alert]")).toBeNull();
});
