// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { defineComponent } from "vue";
import { mounted } from "../../test/mounted.ts";
import { useFullWindow } from "./fullWindow.ts";
import { insidePage } from "./phone.ts";
import { clearScreen, resizeScreen } from "./turn.ts";

test("a wide page keeps the window when a turn ends, and gives it back when it goes", () => {
  const fillWindow = vi.spyOn(insidePage, "fillWindow").mockImplementation(() => {});
  const page = mounted(defineComponent({ setup: useFullWindow, render: () => null }));
  resizeScreen();
  clearScreen();
  expect(fillWindow).toHaveBeenLastCalledWith(true);
  page.unmount();
  expect(fillWindow).toHaveBeenLastCalledWith(false);
});
