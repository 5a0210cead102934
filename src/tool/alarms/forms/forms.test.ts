// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import AdasSensitivity from "./AdasSensitivity.vue";
import BsdCamera from "./BsdCamera.vue";

const click = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();

// The tap on the cell moves the single tick to its box. Query and Save then send nothing: the
// version query stays the only command, and no message of success or failure appears.
test("a sensitivity form ticks one box at a time, and its bar does nothing", async () => {
  const page = await openDevicePage(AdasSensitivity);
  click("#src-views-phaseFive-adas-btn-voice-prompt-cell-1");
  await page.tap("Query");
  await page.pass(1000);
  await page.tap("Save");
  // Collecting the ids of all ticked boxes, not just looking at the tapped one, is what shows that
  // no second box is ticked.
  const ticked = [...document.querySelectorAll("[aria-checked=true]")].map(({ id }) => id);
  expect(ticked).toEqual(["src-views-phaseFive-adas-btn-voicePrompt-1"]);
  expect(page.sent).toEqual(["$WEB3VERSION"]);
  expect(page.text()).not.toMatch(/succeeded|failed/);
});

test("the camera types keep their ticks over a Cancel", async () => {
  const page = await openDevicePage(BsdCamera);
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  for (const [entry, button] of [
    [1, "Cancel"],
    [2, "Confirm"],
  ] as const) {
    page.row("Camera type").click();
    await page.pass(500);
    click(`.van-tree-select__item:nth-child(${entry})`);
    await page.tap(button);
  }
  // The list of calls has one entry, from Confirm, and it holds both ticks: Cancel neither logs
  // nor takes back entry 1.
  expect(log.mock.calls).toEqual([[[1, 2]]]);
});
