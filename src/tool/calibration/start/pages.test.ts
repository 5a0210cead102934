// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { postAN } from "../../host/postAN.ts";
import { GUIDEARRAY } from "../../kit/guide.ts";
import { router } from "../../router.ts";
import AdasInstallation from "../adas/AdasInstallation.vue";
import CalibrationMenu from "./CalibrationMenu.vue";
import Dsm2Start from "./Dsm2Start.vue";
import RemoteCalibration from "./RemoteCalibration.vue";

/**
 * Keeps a start from reaching the host. The returned list is live: starts that come later appear
 * in it.
 */
const watchStarts = () => vi.spyOn(postAN, "calibrationFn").mockImplementation(() => {}).mock.calls;
/**
 * An empty input still adds its space, so "180   " means one value and three empty inputs.
 */
const measures = () => [...document.querySelectorAll("input")].map(({ value }) => value).join(" ");
const buttons = () => [...document.querySelectorAll("main button")].map(({ textContent }) => textContent);

// The record is in tenths of what is shown. The second value is half the width less the third
// field: 180 / 2 - 10 = 80, and 87.75 where that field is empty. The last two inputs take the
// sixth and the fourth field, in that order.
test.each([
  ["1,1800,100,1200,0,1500", "180 80 150 120"],
  ["1,1755,,1200,0,1500", "175.5 87.75 150 120"],
  ["1,2022,1,x,0,1500", "202.2 101 150 "],
  ["1,1800", "180   "],
])("the ADAS record %s shows as %s", async (fields, shown) => {
  await openDevicePage(AdasInstallation, { commands: { $ADASCALIBRATION: `$ADASCALIBRATION,${fields};` } });
  expect(measures()).toBe(shown);
});

test("the ADAS calibration starts a second after the tap, unless the page is left, and writes nothing", async () => {
  const path = "/ADAS?guide=true&step=6";
  const page = await openDevicePage(AdasInstallation, { path });
  const starts = watchStarts();
  await page.type("Vehicle width", "99");
  await page.tap("Start calibration");
  expect(page.text()).toContain("Width limit is between 100cm and 320cm");

  // The upper limit itself is accepted.
  await page.type("Vehicle width", "320");
  await page.tap("Start calibration");
  // The host reaches the page through this global function. It fills all four inputs while the
  // start is still waiting.
  Reflect.get(globalThis, "updateUi")("1", "181@81@151@121");
  await page.pass(999);
  expect([starts, measures()]).toEqual([[], "181 81 151 121"]);
  // A record that comes this late must not overwrite what the host has just filled in.
  callJSResult("$ADASCALIBRATION,1,1,1,1,1,1;");
  await page.pass(1001);
  // The start carries the width of 320 from the moment of the tap, not the 181 that arrived during
  // the wait.
  expect([starts, measures()]).toEqual([[[1, "320@120@210@30"]], "181 81 151 121"]);
  expect(page.sent).toEqual(["$ADASCALIBRATION"]);
  expect(document.querySelector<HTMLButtonElement>("#confrimBtn")?.disabled).toBe(true);

  await page.tap("Start calibration");
  // Closing the page within the second has to cancel the waiting start, so the count stays at one.
  page.close();
  await page.pass(2000);
  expect(starts).toHaveLength(1);

  // A recorder without a record gets those of the last start.
  await openDevicePage(AdasInstallation, { path, commands: { $ADASCALIBRATION: "$ADASCALIBRATION,0;" } });
  // What comes back are the values from `updateUi`, not those that went out with the start.
  expect(measures()).toBe("181 81 151 121");
});

test("the menu offers what the recorder names, and ends the guided setup after a question", async () => {
  // The buttons come from the middle part between the asterisks: HOD, BSD1 and BSD4 get one each,
  // DSM2 gets none.
  const commands = { $SYSTEMINFO: "$SYSTEMINFO,a,X*DSM2-HOD-BSD1-BSD4*DSM;" };
  const page = await openDevicePage(CalibrationMenu, {
    path: `/DSM1?guide=true&step=${GUIDEARRAY.length - 1}`,
    commands,
  });
  const starts = watchStarts();
  expect(page.sent).toEqual(["$SYSTEMINFO,"]);
  // A later reply without such a list must leave the buttons as they are.
  callJSResult("$SYSTEMINFO,a,b;");
  await page.pass(0);
  expect(buttons()).toEqual(["HOD calibration", "BSD calibration", "BSD4 calibration"]);
  await page.tap("BSD calibration");
  // Pressed straight after BSD. This click and the tap two seconds later give only one start with
  // number 7 between them.
  document.querySelector<HTMLElement>("[id$=btn-bsd4]")?.click();
  await page.pass(2000);
  await page.tap("BSD4 calibration");
  expect(starts.map(([number]) => number)).toEqual([4, 7]);

  // Cancel has to come first: the posted messages pile up, so after a Confirm the code would be
  // found in either case.
  for (const answer of ["Cancel", "Confirm"]) {
    await page.tap("Exit wizard");
    await page.tap(answer);
    await page.pass(1000);
    expect(page.posted.some(({ code }) => code === 10000)).toBe(answer === "Confirm");
  }
});

// Leaving the guide must not depend on an answer to the query.
test("the guided setup can be ended while the recorder is silent", async () => {
  const path = `/DSM1?guide=true&step=${GUIDEARRAY.length - 1}`;
  const page = await openDevicePage(CalibrationMenu, { path, commands: { $SYSTEMINFO: silent } });
  await page.tap("Exit wizard");
  await page.tap("Confirm");
  expect(page.posted.at(-1)?.code).toBe(10000);
});

test.each([
  ["Start Calibration", "/HODCanvas", Dsm2Start],
  ["ADAS calibration", "/ADAS", RemoteCalibration],
  ["BSM1 calibration", "/DSM1Canvas", RemoteCalibration],
  ["BSM2 calibration", "/HODCanvas", RemoteCalibration],
])("%s opens %s", async (button, path, component) => {
  const page = await openDevicePage(component);
  // Nothing is really opened. Resolving the pushed target gives its path in whatever form the page
  // has named it.
  const push = vi.spyOn(router, "push").mockResolvedValue();
  await page.tap(button);
  expect(push.mock.calls.map(([to]) => router.resolve(to).path)).toEqual([path]);
  // These pages only lead on to others and ask the recorder nothing themselves.
  expect([page.sent, page.text().includes("Previous step")]).toEqual([[], true]);
});
