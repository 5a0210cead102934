// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import { callJSResult } from "../host/answers.ts";
import MLK530 from "./MLK530.vue";
import MRD860 from "./MRD860.vue";

// Save sends back what the reply held: a second value of $MRD860 is dropped, missing values of
// $MLK530TD become 0, and an x yields no setting at all.
test.each([
  ["$MRD860,3,9;", "$MRD860,3", MRD860],
  ["$MRD860,0;", "$MRD860,0", MRD860],
  ["$MRD860,8;", "$MRD860,8", MRD860],
  ["$MLK530TD,9,1,6;", "$MLK530TD,9,1,6", MLK530],
  ["$MRD860,x;", undefined, MRD860],
  ["$MLK530TD,3,64,2;", "$MLK530TD,3,64,2", MLK530],
  ["$MLK530TD,3;", "$MLK530TD,3,0,0", MLK530],
  ["$MLK530TD,3,x,2;", undefined, MLK530],
])("after %s Save sends %s", async (reply, setting, component) => {
  const page = await openDevicePage(component, { commands: { [reply.split(",")[0] ?? ""]: reply } });
  await page.tap("Save");
  expect(page.sent[1]).toBe(setting);
  expect(page.text()).toContain(setting ? "Setup succeeded" : "Setup failed");
});

// The mask 9 is 8 + 1 and 40 is 32 + 8, so the two taps clear bit 0 and set bit 5, while bit 3
// stays. The $MLK530 reply must change none of it.
test("the alarm light's ticks are the bits of its mask, and the audio page's reply isn't its own", async () => {
  const page = await openDevicePage(MLK530, { commands: { $MLK530TD: "$MLK530TD,3,9,2;" } });
  callJSResult("$MLK530,1,1;");
  for (const label of ["Prelude", "Reverse"]) await page.tap(label);
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$MLK530TD,3,40,2");
});
