// @vitest-environment happy-dom
import { Cell, Checkbox, showConfirmDialog } from "vant";
import { expect, test, vi } from "vitest";
import { h, nextTick, ref } from "vue";
import { mounted } from "../../test/mounted.ts";
import { installKeyboard } from "./keyboard.ts";

installKeyboard();
const press = (selector: string, options: KeyboardEventInit) =>
  document.querySelector(selector)?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true, ...options }));

test("Enter opens a row, and the space bar ticks a box once, however long it is held", () => {
  const opened = ref(0);
  const ticks: boolean[] = [];
  mounted(() => [
    h(Cell, { clickable: true, onClick: () => opened.value++ }),
    h(Checkbox, { modelValue: false, "onUpdate:modelValue": (value: boolean) => ticks.push(value) }),
  ]);

  press(".van-cell", { key: "Enter" });
  press(".van-cell", { key: "a" });
  press(".van-checkbox", { key: " " });
  press(".van-checkbox", { key: " ", repeat: true });
  expect(opened.value).toBe(1);
  expect(ticks).toEqual([true]);
});

test("no key answers a question that has just come, nor does one that is still held", async () => {
  const confirm = vi.fn();
  showConfirmDialog({ message: "Log out?" }).then(confirm);
  await nextTick();
  await nextTick();
  expect(document.activeElement?.className).toContain("van-dialog");
  const answer = async (repeat: boolean, focused: number) => {
    window.lastFocus = focused;
    press(".van-dialog", { key: "Enter", repeat });
    await nextTick();
    return confirm.mock.calls.length > 0;
  };
  expect(window.lastFocus).toBeGreaterThan(0);
  expect(await answer(false, Number.MAX_VALUE)).toBe(false);
  expect(await answer(true, -1000)).toBe(false);
  expect(await answer(false, -1000)).toBe(true);
});
