// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import AdasSensitivity from "./AdasSensitivity.vue";

// Nothing but the version query is ever sent, although both Query and Save are tapped. The ids of
// all ticked boxes are compared, so a tick left on another box would show up here.
test("a sensitivity form ticks one box at a time, and its bar does nothing", async () => {
  const page = await openDevicePage(AdasSensitivity);
  document.getElementById("src-views-phaseFive-adas-btn-voice-prompt-cell-1")?.click();
  await page.tap("Query");
  await page.pass(1000);
  await page.tap("Save");
  const ticked = [...document.querySelectorAll("[aria-checked=true]")].map(({ id }) => id);
  expect(ticked).toEqual(["src-views-phaseFive-adas-btn-voicePrompt-1"]);
  expect(page.sent).toEqual(["$WEB3VERSION"]);
  expect(page.text()).not.toMatch(/succeeded|failed/);
});
