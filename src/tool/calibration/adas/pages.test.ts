// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import { createSampleVehicle } from "../../../sample/recorder/vehicle.ts";
import { goBackOnePage } from "../../kit/returnKey.ts";
import { router } from "../../router.ts";
import AdasCalibration from "./AdasCalibration.vue";
import AdasCanvas from "./AdasCanvas.vue";

/**
 * The list in the path is what the form page hands over: width 165, 50 to the left side, height
 * 120 and 100 to the front bumper.
 */
const open = (options = {}) =>
  openCanvasPage(AdasCanvas, { path: '/ADASCanvas?adasInfo=["165","50","120","100"]', ...options });
const silent = { query: () => null };
/**
 * A button that isn't there is passed over silently, so a wrong direction shows up only in the
 * point's coordinates.
 */
const pad = (type: string, direction: string) =>
  document.querySelector(`[id$=DirectionKeyboard-btn-${direction}]`)?.dispatchEvent(new PointerEvent(type));

test("the canvas asks its way to the record, and saves the dragged and nudged point with the measures", async () => {
  const page = await open();
  // Emptying the log here lets the later checks of `sent` see nothing but what a Save wrote.
  expect(page.sent.splice(0)).toEqual(["$SYSTEMINFO", "$AIINFO", "$WEB3VERSION", "$GPSSIMUSPEED", "$ADASCALIBRATION"]);
  // The recorder's point 640, 360 lies at 320, 180 on this canvas. A touch exactly 10 pixels away
  // picks nothing, because the distance must be below `maxRange`.
  await page.drag({ x: 330, y: 180 }, { x: 0, y: 0 });
  // From 9 pixels away the point is picked. Its new height of 129.75 doubles to 259.5, just under
  // the 260 where the band of protocol 5 begins, so the Save below is refused.
  await page.drag({ x: 329, y: 180 }, { x: 300, y: 129.75 });
  // Had this record replaced the edited one, the point would be back at 360 and the Save below
  // would go through.
  await page.reply("$ADASCALIBRATION,1,1,1,1,1,1,1,1,1,640,360;"); // later than anybody waits for it
  await page.pass(300);
  await page.tapId("new-btn-save");
  expect([page.toast(), page.sent]).toEqual(["Calibration failed, camera angle too low", []]);

  pad("pointerdown", "down");
  await page.pass(400);
  pad("pointerup", "down");
  await page.pass(400);
  expect(page.text()).toContain("X: 600Y: 270");
  await page.tap("Settings");
  await page.enter("Vehicle width", "180");
  await page.tap("Start calibration");
  await page.pass(1500);
  // The offset follows the new width: 1800 / 2 - 500 = 400. The point goes out as `x*y`, though
  // replies separate the two with a comma.
  expect(page.sent).toEqual(["$ADASCALIBRATION,1,1800,400,1000,0,1200,0,0,0,600*270"]);

  await page.tap("Settings");
  await page.enter("Vehicle width", "200");
  await page.click(".van-nav-bar__left");
  // The Save has put 180 into the record held by the page, and the arrow reads the measures back
  // from there, not from the 165 of the path.
  expect(page.value("Vehicle width")).toBe("180");
  await page.tapId("btn-refresh");
  await page.pass(300);
  // Refresh drops the held record and asks again, so this disc at half of 600, 270 shows that the
  // recorder has stored the point.
  expect(page.discs()).toEqual([{ x: 300, y: 135 }]);
});

test("measures that were typed on the page before hold until a Save has written them", async () => {
  const asks = () => document.querySelector(".van-dialog:not([style*=none])") !== null;
  // These are the measures that the sample recorder already holds, so its record leaves nothing
  // unsaved and going back asks no question.
  const looked = await open({ path: '/ADASCanvas?adasInfo=["250","120","210","30"]' });
  goBackOnePage();
  await looked.pass(0);
  expect(asks()).toBe(false);
  looked.close();

  // A width of 180 differs from the recorder's 250, so the page counts as edited as soon as the
  // record is drawn, before anything is touched.
  const page = await open({ path: '/ADASCanvas?adasInfo=["180","50","120","100"]' });
  await page.tap("Settings");
  await page.enter("Vehicle width", "200");
  await page.click(".van-nav-bar__left");
  // The arrow returns to the 180 of the path and not to the recorder's 250, because the typed
  // measures were merged into the record when it arrived.
  expect(page.value("Vehicle width")).toBe("180");
  goBackOnePage();
  await page.pass(0);
  expect(asks()).toBe(true);
  await page.tap("Cancel");
  await page.tapId("new-btn-save");
  expect(page.sent.at(-1)).toBe("$ADASCALIBRATION,1,1800,400,1000,0,1200,0,0,0,640*360");
});

test.each([
  ["before the recorder answers", "Back", "Answer"],
  ["once it has", "Answer", "Back"],
])("a width that was typed too early is dropped by the arrow %s", async (_, ...steps) => {
  const page = await open({ delay: 1000, firstWait: 1000 });
  await page.tap("Settings");
  await page.enter("Vehicle width", "200");
  // With Back first there is no record yet, and the arrow restores the measures from before the
  // panel was opened. With the answer first, the open panel makes the record take those same
  // earlier measures, and the arrow reads them from it. Both orders must end at 165.
  for (const step of steps) await (step === "Back" ? page.click(".van-nav-bar__left") : page.pass(7000));
  expect(page.value("Vehicle width")).toBe("165");
  await page.tapId("new-btn-save");
  expect(page.sent.at(-1)).toBe("$ADASCALIBRATION,1,1650,325,1000,0,1200,0,0,0,640*360");
});

test.each(["$SYSTEMINFO", "$AIINFO"])("Refresh brings camera and point where %s was left out", async (question) => {
  const page = await open({ commands: { [question]: silent } });
  // Without either answer no camera is chosen, so no video starts and the questions about version
  // and record are never reached.
  expect(videoEvents(page.posted)).toEqual([]);
  page.vehicle.change(question, String(createSampleVehicle().query(question)));
  // As no channel is set, Refresh begins again at `$SYSTEMINFO` and does not ask for the record
  // directly.
  await page.tapId("btn-refresh");
  await page.pass(1000);
  expect([videoEvents(page.posted).length, page.discs()]).toEqual([1, [{ x: 320, y: 180 }]]);
});

test("the pad moves the point once there is a picture, and stops at its bounds", async () => {
  const page = await open({ commands: { $ADASCALIBRATION: "$ADASCALIBRATION,1,1,1,1,1,1,1,1,1,1270,800;" } });
  pad("pointerdown", "right");
  // This press comes before the picture, when the pad has no point to move, so it must leave X at
  // 1270.
  await page.pass(500);
  pad("pointerup", "right");
  await page.drag({ x: 0, y: 0 }); // with the first picture
  pad("pointerdown", "right");
  await page.pass(350);
  // Y still shows the recorder's 800 although the canvas ends at 720: a sideways move leaves the
  // other coordinate as it came.
  expect(page.text()).toContain("X: 1276Y: 800");
  await page.pass(500);
  pad("pointerleave", "right");
  pad("pointerdown", "down");
  await page.pass(0);
  // X has stopped at 1280, and the first step down brings Y from 800 to its bound of 720.
  expect(page.text()).toContain("X: 1280Y: 720");
});

test("while the recorder names no version, Refresh brings the lanes and Save their vanishing point", async () => {
  // Without a version reply the page stays with protocol 6. At 1280 by 720 canvas pixels equal
  // calibration units, so the numbers below need no scaling.
  const page = await open({ commands: { $WEB3VERSION: silent }, size: [1280, 720] });
  await page.tapId("new-btn-save");
  expect(page.toast()).toBe("Setup failed");
  // The "-1" makes `readLanes` use its default lanes, whose lines meet at about 672.4, 315.1.
  page.vehicle.change("$NEWCALIBPICANDINFO", "$NEWCALIBPICANDINFO,ADAS,-1;");
  await page.tapId("btn-refresh");
  await page.pass(400);
  // Too few numbers for four points: the reply may end the mask but must leave the drawn lanes
  // alone.
  await page.reply("$NEWCALIBPICANDINFO,ADAS,1,2;");
  expect(page.texts().filter((text) => /^[XY]/.test(text))).toEqual(["X: 640", "Y: 360", "X: 672", "Y: 315"]);

  // The lower left point lies on its guide row at about 220.4, 650, so this touch is 5 pixels off.
  // Only its x follows the drag; the 300 is ignored. The line from 100, 650 to 436.3, 490 then
  // meets the right one at about 721.8, 354.2, which is cut to 721, 354.
  await page.drag({ x: 220, y: 645 }, { x: 100, y: 300 });
  await page.tapId("new-btn-save");
  expect(page.sent.at(-1)).toBe(
    '$ALGPARAMSET,ADAS,{"fCarWidth":1650,"fRefCenter":325,"fRefTop":1000,"fCameraHeight":1200,"nCalibPointX":721,' +
      '"nCalibPointY":354,"fCameraDx":0.003,"fCameraFocus":6,"fCarLen":7500,"fDisLen2Tyre":1400,"SetAdasCalib":0}',
  );
  // The sample recorder keeps one calibration for both protocols, so the JSON setting can be
  // checked through the older query.
  expect(page.vehicle.query("$ADASCALIBRATION")).toBe("$ADASCALIBRATION,1,1650,325,1000,0,1200,0,0,0,721,354;");
});

// The first two have enough commas for a point to be read from them. Taken as a record, the second
// would make the Save write 10*300, which lies inside the band.
test.each([
  '$ALGPARAMGET,ADAS,{"a":[1,2,3,4,5,6,7,8,9,10,11,12]};',
  "$ADASOTHER,1,2,3,4,5,6,7,8,9,10,300;",
  "$ADASCALIBRATION,1,2;",
  "$GPSSIMUSPEED,30;",
])("%s changes no record and leaves no mask", async (reply) => {
  const page = await open();
  await page.reply(reply);
  await page.pass(300);
  expect(page.isMasked()).toBe(false);
  await page.tapId("new-btn-save");
  expect(page.sent.at(-1)).toBe("$ADASCALIBRATION,1,1650,325,1000,0,1200,0,0,0,640*360");
});

test("the panels' buttons stop spinning also after a record without a point", async () => {
  const page = await open({ commands: { $ADASCALIBRATION: "$ADASCALIBRATION,1,2;" } });
  // A record this short draws nothing, yet `loading` has to end before the missing point is
  // noticed, or the speed could not be set.
  await page.tapId("btn-speedSave");
  expect(document.querySelector("[id$=speedSaveOption]")?.className).not.toContain("loading");
});

test("a speed that comes just behind the record leaves no mask, and one before it doesn't end Refresh's", async () => {
  const page = await open({ commands: { $ADASCALIBRATION: silent } });
  await page.reply("$ADASCALIBRATION,1,1,1,1,1,1,1,1,1,640,360;");
  // The figure is drawn 200 ms after its record. The speed falls into that gap, where `hasFigure`
  // is already true.
  await page.reply("$GPSSIMUSPEED,30;");
  await page.pass(300);
  expect(page.isMasked()).toBe(false);
  await page.tapId("btn-refresh");
  await page.pass(1000);
  // Refresh has reset `hasFigure`, so the answer about the speed alone must not lift the mask
  // while the record is still awaited.
  expect(page.isMasked()).toBe(true);
});

test("the simulated speed goes up to 120, and the first page leaves the tool", async () => {
  // The start hash names this very page, so there is no page of the tool to go back to and the
  // return button leaves the tool.
  const page = await open({ path: "/ADASCanvas", start: { hash: "ADASCanvas" } });
  await page.tapId("btn-speedSave");
  await page.enter("Speed", "121");
  await page.tapId("speedSaveOption");
  expect(page.toast()).toContain("Speed limit");
  await page.enter("Speed", "120");
  await page.tapId("speedSaveOption");
  expect([page.sent.at(-1), document.querySelector("[id$=btn-speedSave]")?.textContent]).toEqual([
    "$GPSSIMUSPEED,120",
    "120",
  ]);
  await page.tapId("btn-return");
  await page.pass(100);
  expect(page.posted).toContainEqual({ code: 10000 });
});

const formValues = () => [...document.querySelectorAll("input")].map(({ value }) => value);

test.each([
  ["3.1.4", '$ALGPARAMGET,ADAS,{"GetAdasCalib":""}'],
  ["3.x.0", '$ALGPARAMGET,ADAS,{"GetAdasCalib":""}'],
  ["3.1.3", "$ADASCALIBRATION"],
])("the form reads a recorder of version %s in centimetres, and hands them on", async (version, query) => {
  const page = await openCanvasPage(AdasCalibration, { commands: { $WEB3VERSION: `$WEB3VERSION,TVK${version};` } });
  const push = vi.spyOn(router, "push").mockResolvedValue();
  // The form shows the distance to the bumper before the height, while the list handed on below
  // has the height first.
  expect([page.sent.at(-1), formValues()]).toEqual([query, ["250", "120", "30", "210"]]);
  await page.type("Vehicle width", "2.5");
  // Neither this late reply nor the repeated version may overwrite the width that was just typed.
  await page.reply('$ADAS,{"fCarWidth":1,"inner":{}};');
  await page.reply(`$WEB3VERSION,TVK${version};`);
  await page.pass(200);
  await page.tap("Start calibration");
  expect(push.mock.calls).toEqual([[{ path: "/ADASCanvas", query: { adasInfo: '["2.5","120","210","30"]' } }]]);
});

test("without ADAS the form stays empty, and a host's own screen can fill it", async () => {
  const page = await openCanvasPage(AdasCalibration, {
    commands: { $SYSTEMINFO: "$SYSTEMINFO,RUN*DSM,CUSTOM*ADAS;" },
    firstWait: 500,
  });
  // ADAS is listed under CUSTOM but not under RUN, so the page stops after its first question.
  expect([page.toast(), page.sent]).toEqual([expect.stringContaining("not AI enabled"), ["$SYSTEMINFO"]]);
  Reflect.get(globalThis, "updateUi")("1", "180@60@130");
  // A first argument of 0 must leave the fields as the call before filled them.
  Reflect.get(globalThis, "updateUi")(0, "1@2@3@4");
  await page.tap("Start calibration");
  // Three values fill width, left side and height. The bumper stays empty, and that is the
  // objection shown.
  expect([formValues(), page.toast()]).toEqual([["180", "60", "", "130"], expect.stringContaining("front bumper")]);
});
