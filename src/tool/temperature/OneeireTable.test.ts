// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import { callJSResult_Status } from "../host/answers.ts";
import OneeireTable from "./OneeireTable.vue";

test("the sample table sends nothing, and tells a result in its own words", async () => {
  const page = await openDevicePage(OneeireTable);
  await page.tap("Save");
  callJSResult_Status("Fail");
  await page.pass(0);
  expect(page.sent).toEqual([]);
  expect(page.text()).toContain("Issue failed");
});
