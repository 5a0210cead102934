// @vitest-environment happy-dom
import { Cell, Checkbox } from "vant";
import { expect, test } from "vitest";
import { createApp, h, ref } from "vue";
import { installKeyboard } from "./keyboard.ts";

test("Enter opens a row, and the space bar ticks a box once, however long it is held", () => {
  installKeyboard();
  const opened = ref(0);
  const ticks: boolean[] = [];
  const root = document.body.appendChild(document.createElement("div"));
  createApp(() => [
    h(Cell, { clickable: true, onClick: () => opened.value++ }),
    h(Checkbox, { modelValue: false, "onUpdate:modelValue": (value: boolean) => ticks.push(value) }),
  ]).mount(root);
  const press = (selector: string, options: KeyboardEventInit) =>
    root.querySelector(selector)?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true, ...options }));

  press(".van-cell", { key: "Enter" });
  press(".van-cell", { key: "a" });
  press(".van-checkbox", { key: " " });
  press(".van-checkbox", { key: " ", repeat: true });
  expect(opened.value).toBe(1);
  expect(ticks).toEqual([true]);
});
