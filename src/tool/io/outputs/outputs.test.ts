// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import AlarmOutput from "./AlarmOutput.vue";
import MX740AlarmOutput from "./MX740AlarmOutput.vue";

// Items come as number, pin, mode and state, and go back without the pin. A state follows only
// mode 2, as 0 if none came: "1*3*2" becomes "1*2*0". Mode 7 has no name here but survives. One
// item without a mode, "2*4", blocks the whole save.
test.each([
  ["$ALARMOUT,1*12*2*1,2*13*0;", ["$ALARMOUT,1*2*1,2*0"]],
  ["$ALARMOUT,1*3*2,2*4*1*1,3*5*7;", ["$ALARMOUT,1*2*0,2*1,3*7"]],
  ["$ALARMOUT;", ["$ALARMOUT,"]],
  ["$ALARMOUT,1*3*2,2*4;", []],
])("%s is saved as %j", async ($ALARMOUT, saved) => {
  const page = await openDevicePage(AlarmOutput, { commands: { $ALARMOUT } });
  await page.tap("Save");
  await page.pass(200);
  // The first command sent is the page's own query.
  expect(page.sent.slice(1)).toEqual(saved);
});

test("each tap on Manual switches the output on, and another mode locks the switch", async () => {
  const page = await openDevicePage(MX740AlarmOutput);
  // Output 0 goes on, off by its switch, then on again through Manual. Output 1 leaves Manual, so
  // the last tap on its switch changes nothing.
  for (const name of [
    "normalClose_0",
    "holdOutput_0",
    "normalClose_0",
    "normalClose_1",
    "normalOpen_1",
    "holdOutput_1",
  ]) {
    document.getElementById(`src-views-phaseTen-MX740AlarmOutput-btn-${name}`)?.click();
    await page.pass(0);
  }
  expect(document.querySelectorAll(".van-switch--on")).toHaveLength(1);
  await page.tap("Save");
  await page.pass(200);
  expect(page.vehicle.query("$MX740ALARMOUT")).toBe("$MX740ALARMOUT,1*5*2*1,2*6*1;");
});
