// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import FatigueDriving from "./FatigueDriving.vue";
import { fatigueSetting, nightLimitSetting, readLimit, readNightLimit } from "./limits.ts";
import Overspeed from "./Overspeed.vue";

// In the first row only a 1 counts as on, so 2 and x become 0 and the outputs 02a0 become 0100.
// The first four values lose their leading zeros as times, 3:00 to 3:0, while the fifth keeps its
// 07:00. Without an outputs field there is no limit at all.
test.each([
  ["2,,x,02a0,05:30,6:0,3:00,3:30,07:00,b", "1,0,0,0100,5:30,6:0,3:0,3:30,07:00,b"],
  ["1,0,1,,240,a:b", "1,0,1,,240,a:b"],
  ["1,0,1", undefined],
])("fatigue %s goes back as %s", (reply, expected) => {
  const limit = readLimit(reply.split(","));
  expect(limit && fatigueSetting(limit)?.[0]).toBe(expected && `$FATIGUE,${expected}`);
});

// Six time parts are needed and an eighth field is dropped. The start x,,0 doesn't read as a time,
// so its parts go back untouched.
test.each([
  ["1,08,05,00,6,30,0,9", "1,8,5,0,6,30,0"],
  ["0,x,,0,6,30,0", "0,x,,0,6,30,0"],
  ["1,22,0,0", undefined],
])("the night limit %s goes back as %s", (reply, expected) => {
  const night = readNightLimit(reply.split(","));
  expect(night && nightLimitSetting("$N", night)?.[0]).toBe(expected && `$N,${expected}`);
});

test("fatigue saves a picked time and both limits", async () => {
  const page = await openDevicePage(FatigueDriving);
  expect(page.row("Start time").textContent).toContain("22:00:00");
  await page.pick("Night alarm time", "03");
  await page.pick("Warning time", "05", "Cancel");
  document.getElementById("fatigue-checkbox4_0")?.click();
  await page.tap("Save");
  expect(page.sent).toEqual([
    "$FATIGUE",
    "$NIGHTLIMITDRIVETIRED",
    "$FATIGUE,1,0,1,11,3:30,4:0,1:30,3:0",
    "$NIGHTLIMITDRIVETIRED,1,22,0,0,6,0,0",
  ]);
});

// The night query stays unanswered, so the first Save sends the day's limit alone. The click
// changes the night rows, which marks them as known, and from then on they are saved too.
test("a night limit that wasn't read is saved only once its rows were changed", async () => {
  const page = await openDevicePage(Overspeed, { commands: { $NIGHTLIMITOVERSPEED: silent } });
  await page.type("Warning speed(km/h)", "");
  await page.tap("Save");
  await page.pass(10_000);
  page.row("Night time speed limit").click();
  await page.tap("Save");
  const overspeed = "$OVERSPEED,1,1,1,10,,10,90,5";
  expect(page.sent.filter((command) => command.includes(","))).toEqual([
    ...[overspeed, overspeed],
    "$NIGHTLIMITOVERSPEED,1,0,0,0,0,0,0",
  ]);
  // Switching the limit off again doesn't make it unknown: the 0 is sent as well.
  await page.pass(1000);
  page.row("Night time speed limit").click();
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$NIGHTLIMITOVERSPEED,0,0,0,0,0,0,0");
});

// The night query goes out only after the limit's reply. At 4500 ms a reply, the second is due at
// about 9000: 4700 + 4000 falls before it, another 1000 after it.
test("on a slow line the night's limit is shown once it was read", async () => {
  const page = await openDevicePage(FatigueDriving, { delay: 4500, firstWait: 4700 });
  page.row("Buzzer").click();
  await page.pass(4000);
  expect(page.text()).not.toContain("Start time");
  await page.pass(1000);
  expect(page.row("Start time").textContent).toContain("22:00:00");
});

// A reply without an outputs field is rejected by readLimit, so the values read earlier are the
// ones saved.
test("a garbled reply leaves the form standing", async () => {
  const page = await openDevicePage(Overspeed);
  callJSResult("$OVERSPEED,1;");
  await page.tap("Save");
  expect(page.sent[2]).toMatch(/^\$OVERSPEED,1,1,1,10,/);
});

// The query clears the limit before it is sent, and without a limit the save has nothing to give.
// Only the query itself follows the first two commands.
test("Query empties the form, so that nothing is saved until the reply", async () => {
  const page = await openDevicePage(Overspeed);
  page.vehicle.change("$OVERSPEED", silent);
  await page.tap("Query");
  await page.pass(1000);
  await page.tap("Save");
  expect(page.sent.slice(2)).toEqual(["$OVERSPEED"]);
});
