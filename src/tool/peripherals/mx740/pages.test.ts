// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import MX740 from "./MX740.vue";
import MX740Maintenance from "./MX740Maintenance.vue";

test("the maintenance page takes its own reply only, also a bare one", async () => {
  const page = await openDevicePage(MX740Maintenance);
  // The reply of another command has fields enough to fill the page, but must not change it.
  callJSResult("$SYSTEMINFO,a,b,c,d,e;");
  await page.pass(0);
  expect(page.text()).toMatch(/Connected.*MX24110700318.*V1\.1.*V1\.0\.12/s);
  callJSResult("$MX740SYSTEMINFO;");
  await page.pass(0);
  expect(page.text()).toContain("Disconnected");
  // Only the label is left in the row, as the bare reply has no serial number.
  expect(page.row("SN").textContent?.trim()).toBe("SN");
});

test("each kind asks for its own records, and Save sends nothing", async () => {
  const page = await openDevicePage(MX740);
  // `splice(0)` also empties the list, so the next check sees only what was sent since.
  expect(page.sent.splice(0)).toEqual(["$UARTSET", "$UARTSTATE"]);
  expect(page.text()).toContain("115200");
  // "Alarm output" stands twice because picking the same kind again must repeat its query.
  for (const [kind, queries, shown] of [
    ["Alarm input", ["$IOINFO", "$SWITCHCHN"], "IO S/N"],
    ["Alarm output", ["$ALARMOUT"], "PIN NO: 12"],
    ["Alarm output", ["$ALARMOUT"], "PIN NO: 12"],
    ["Thermometer", ["$ONEWIRETABLE"], "Freezer"],
    ["Device maintenance", [], "--"],
  ] as const) {
    await page.pick("Setting type", kind);
    await page.tap("Save");
    // The latest query, `$SWITCHCHN`, goes out at 1500 ms. A command from Save would show up
    // beside the queries.
    await page.pass(1500);
    expect(page.sent.splice(0)).toEqual(queries);
    expect(page.text()).toContain(shown);
  }
  // The loop ended on the maintenance kind, which has this row.
  await page.pick("Upgrade method", "USB");
  expect(page.row("Upgrade method").textContent).toContain("USB");
});

test("one temperature sensor is a table, and a refusal leaves it standing", async () => {
  const page = await openDevicePage(MX740, { commands: { $ONEWIRETABLE: "$ONEWIRETABLE,1~id~Cab~20~2;" } });
  await page.pick("Setting type", "Thermometer");
  // The refusal carries no sensor record, so the table with "Cab" must outlast it.
  callJSResult("$ONEWIRETABLE,0;");
  await page.pass(0);
  expect(page.text()).toContain("Cab");
  expect(page.text()).toContain("does not have a customized temperature sensing function");
});
