// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import RotaTestNsor from "./RotaTestNsor.vue";
import { readRotation, rotationSetting } from "./rotation.ts";

test.each([
  ["2,2,0,5,1", "$ROTATESENSOR,1,2,0,5"],
  ["x,7,9,5,1,44", "$ROTATESENSOR,0,7,9,5,1"],
])("%s goes back as %s", (fields, expected) => {
  expect(rotationSetting(readRotation(fields.split(",")))?.[0]).toBe(expected);
});

test("the page asks with the menu's command and takes no other reply", async () => {
  const page = await openDevicePage(RotaTestNsor, { start: { param: "RotaTestNsor@$ROTATESENSOR,@0" } });
  callJSResult("$IOSTATE,0,2,1,9,0;");
  callJSResult("$ROTATESENSOR,0;");
  await page.pick("Type", "pulse AD type");
  expect(page.row("Status").textContent).toContain("Foreward");
  await page.tap("Save");
  expect(page.sent).toEqual(["$ROTATESENSOR,", "$ROTATESENSOR,1,1,0,5"]);
});
