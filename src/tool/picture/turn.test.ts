// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { afterEach, beforeEach, expect, test } from "vitest";
import { h } from "vue";
import { mounted } from "../../../test/mounted.ts";
import { useCarStore } from "../stores.ts";
import { clearScreen, getLayoutWH, getTouchCoordinates, isTurned, resizeScreen, useTurn } from "./turn.ts";

function resize(innerWidth: number, innerHeight: number) {
  Object.assign(window, { innerWidth, innerHeight });
  // Assigning the sizes raises no event, so the handler is called by hand. None may be set yet.
  window.onresize?.(new UIEvent("resize"));
}

beforeEach(() => {
  setActivePinia(createPinia());
  resize(390, 844);
});
afterEach(clearScreen);

test("only an upright window is turned, and touches and sizes follow", () => {
  const canvas = document.createElement("canvas");
  // Turned, the point (15, 780) becomes x = 780 - 80 = 700 and y = 360 - (15 - 15) = 360, and
  // width and height change places. Upright, it is simply (0, 700).
  canvas.getBoundingClientRect = () => new DOMRect(15, 80, 360, 700);
  const at = (clientX: number, clientY: number) =>
    getTouchCoordinates(new MouseEvent("", { clientX, clientY }), canvas);
  resizeScreen();
  expect(document.body.style).toMatchObject({ width: "844px", height: "390px", transformOrigin: "195px 195px" });
  expect([at(15, 780), getLayoutWH(canvas)]).toEqual([
    { x: 700, y: 360 },
    { width: 700, height: 360 },
  ]);

  // The turn follows the window: a wide one ends it without another call of resizeScreen.
  resize(844, 390);
  expect([at(15, 780), getLayoutWH(canvas)]).toEqual([
    { x: 0, y: 700 },
    { width: 360, height: 700 },
  ]);

  clearScreen();
  resize(390, 844);
  // Launch version 3 means that the host has turned the page, so the body must stay untouched.
  useCarStore().setLaunchVersion("3");
  resizeScreen();
  expect([isTurned.value, document.body.getAttribute("style")]).toEqual([false, null]);
});

test("a page's turn ends before the next page sets itself up", async () => {
  const found: boolean[] = [];
  // A new key makes Vue unmount the old page before it sets up the next. Were the turn undone only
  // after unmounting, it would take the new page's turn with it.
  const Page = {
    setup() {
      found.push(isTurned.value);
      useTurn().resizeScreen();
      return () => null;
    },
  };
  const { props } = mounted(
    { props: ["page"], render: ({ page }: { page: number }) => h(Page, { key: page }) },
    { page: 1 },
  );
  props.page = 2;
  await Promise.resolve();
  expect([found, isTurned.value]).toEqual([[false, false], true]);
});
