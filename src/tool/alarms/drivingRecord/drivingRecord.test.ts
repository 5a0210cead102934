// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import DrivingRecord from "./DrivingRecord.vue";
import { readDrivingRecord } from "./drivingRecord.ts";

test("times of the right length are formatted, all else stays as it came", () => {
  // The ninth field has fourteen digits where twelve are expected; with the century put before it
  // it has sixteen and matches no time, so it stays. In the same way 50906 is one digit short of a
  // day, hour and minute.
  const fields = "a,,,,,,,,20260108143005,260105090800^050907#80^50906,1#77#20260107061000".split(",");
  expect(readDrivingRecord(fields, "d")).toMatchObject({
    values: ["a", "", "", "", "", "", "", "", "20260108143005", "2026-01-05 09:08:00"],
    speeds: ["05d09:07 80km/h", "50906 km/h"],
    overtime: [{ index: "1", number: "77", startTime: "2026-01-07 06:10:00", endTime: "" }],
  });
});

// The last field tells whether the vehicle moves, the one before it is the ACC status. Both
// replies have empty lists, so only that last field decides whether the old lists survive.
test("a moving vehicle leaves the record standing, a reply without lists clears them", async () => {
  const page = await openDevicePage(DrivingRecord);
  callJSResult("$DRIVERECORDINFO,,,,,,,,,,,,1,1;");
  await page.pass(0);
  expect(page.text()).toMatch(/08d14:11 62km\/h.*2026-01-07 10:42:30.*ACC on/);
  expect(page.text()).toContain("Vehicle is moving");
  callJSResult("$DRIVERECORDINFO,,,,,,,,,,,,0,0;");
  await page.pass(0);
  expect(page.text()).toMatch(/No average speed.*No overtime driving records.*ACC off/);
});
