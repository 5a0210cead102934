// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import BsdCamera from "./BsdCamera.vue";

test("the camera types keep their ticks over a Cancel", async () => {
  const page = await openDevicePage(BsdCamera);
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  for (const [entry, button] of [
    [1, "Cancel"],
    [2, "Confirm"],
  ] as const) {
    page.row("Camera type").click();
    await page.pass(500);
    document.querySelector<HTMLElement>(`.van-tree-select__item:nth-child(${entry})`)?.click();
    await page.tap(button);
  }
  // One call with one list: Cancel logs nothing, yet the tick on entry 1 that was set before it is
  // still there when Confirm reports entry 2.
  expect(log.mock.calls).toEqual([[[1, 2]]]);
});
