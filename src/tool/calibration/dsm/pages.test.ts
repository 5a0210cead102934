// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { silent } from "../../../../test/devicePage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import { callJSResult_Status } from "../../host/answers.ts";
import { pointFields } from "../kit/points.ts";
import DsmCanvas from "./DsmCanvas.vue";
import { alarmAreaQuery, anglesQuery } from "./driverArea.ts";
import HodCanvas from "./HodCanvas.vue";

type Page = Awaited<ReturnType<typeof openCanvasPage>>;

/**
 * The default ids switch on steering sides, automatic calibration and dragging, in that order.
 */
const open = (funcList = "314,338,339", options = {}) => openCanvasPage(DsmCanvas, { start: { funcList }, ...options });
/**
 * Texts and discs have no line and drop out, so each outline becomes one string of x,y pairs in
 * canvas pixels.
 */
const outlines = (page: Page) =>
  page.shapes().flatMap((shape) => ("line" in shape ? pointFields(shape.line).join() : []));
const buttons = () => [...document.querySelectorAll(".btns button")].map(({ textContent }) => textContent).join();
const face = "$DSMCALIBRATION,DSM1,1,1";
const noSupport = "The device is not AI enabled or the device is not authorized";

test("a dragged rectangle is stored, then the face is calibrated, then all is read again", async () => {
  const page = await open();
  // The splice also empties the log, so the later check sees only what the Save caused. The
  // corners are asked for 500 ms after the version reply and the automatic calibration 1000 ms
  // after it, hence their order.
  expect(page.sent.splice(0)).toEqual(["$AIINFO", "$WEB3VERSION", "$GPSSIMUSPEED", "$DRIVERPOSITION", "$DSMAUTOCALIB"]);
  expect([buttons(), page.texts()]).toEqual(["Refresh,Settings,Save,Left,Right,Center", ["Auto-cal: On"]]);

  // The corner is drawn at 320,10. A finger 20 pixels beside it misses, so this drag changes
  // nothing, while the next one at 19 pixels takes hold.
  await page.drag({ x: 300, y: 10 }, { x: 100, y: 100 });
  await page.drag({ x: 301, y: 10 }, { x: 200, y: 50 });
  await page.tapId("btn-save");
  expect(page.toast()).toBe("Setup succeeded");
  await page.pass(1100);
  // The canvas is half the size of the calibration space, so the corner dropped at 200,50 is
  // stored as 400,100. Its neighbours follow: corner 3 takes the new x and corner 1 the new y.
  const stored = "$NEWDSMCALIBRATION,400,100,1260,100,1260,360,400,360";
  expect(page.sent).toEqual([stored, face, "$DSMAUTOCALIB", "$DRIVERPOSITION"]);
  expect([outlines(page), page.texts()]).toEqual([["200,50,630,50,630,180,200,180"], ["Auto-cal: On"]]);

  // When the rectangle is refused, the face command must not follow, so the rectangle stays the
  // last thing sent.
  page.vehicle.change("$NEWDSMCALIBRATION", { set: () => false });
  await page.tapId("btn-save");
  expect([page.sent.at(-1), page.toast()]).toEqual([stored, "Setup failed"]);
});

test("one side's rectangle is never written into another side", async () => {
  const page = await open();
  await page.tap("Right");
  await page.tapId("btn-save");
  // The canvas still holds the left side's rectangle here, so the Save is turned down without a
  // command and the side's own stays last.
  expect([page.sent.at(-1), page.toast()]).toEqual(["$DRIVERPOSITION,1", "Setup failed"]);
  await page.pass(1100);
  expect(document.querySelector("[aria-pressed=true]")?.textContent).toBe("Right");

  // A refused change leaves the right side's rectangle valid, so it may still be saved, followed
  // by the face command.
  page.vehicle.change("$DRIVERPOSITION", { set: () => false });
  await page.tap("Center");
  await page.tapId("btn-save");
  expect(page.sent.slice(-2)).toEqual(["$NEWDSMCALIBRATION,20,20,640,20,640,360,20,360", face]);
});

test("nor is it when the side's success comes after the page has given up on it", async () => {
  const page = await open();
  page.vehicle.change("$DRIVERPOSITION", { set: () => false });
  await page.tap("Right");
  // The refusal has already cleared the pending setting, but the page still remembers that a side
  // was asked for, so this late success makes the rectangle unusable.
  callJSResult_Status("Success");
  await page.tapId("btn-save");
  expect([page.sent.at(-1), page.toast()]).toEqual(["$DRIVERPOSITION,1", "Setup failed"]);
});

test("another side asks before it takes the place of what was dragged and not saved", async () => {
  const page = await open();
  const [corner = { x: 0, y: 0 }] = page.discs();
  // The drag starts on the middle of a handle and leaves a change that is not saved, which is what
  // brings up the question.
  await page.drag(corner, { x: corner.x + 20, y: corner.y + 20 });
  const asked = page.sent.length;
  await page.tap("Right");
  await page.tap("Cancel");
  expect(page.sent.length).toBe(asked);
  await page.tap("Right");
  await page.tap("Confirm");
  expect(page.sent.slice(asked)).toEqual(["$DRIVERPOSITION,1"]);
});

test("a rectangle of another size is not saved, and is read anew", async () => {
  const page = await open();
  // The corners get no answer from now on, so the rectangle read at the old size can't be replaced
  // before the Save.
  page.vehicle.change("$DRIVERPOSITION", { query: () => null });
  await page.resize(320, 180);
  await page.pass(1000);
  await page.tapId("btn-save");
  // The first five commands belong to the start. Slot and version are known by then, so the new
  // reading asks for neither again.
  expect([page.sent.slice(5), page.toast()]).toEqual([["$DSMAUTOCALIB", "$DRIVERPOSITION"], "Setup failed"]);
});

test.each([
  ["DSM", DsmCanvas, 1400, 4],
  ["HOD", HodCanvas, 700, 0],
])("%s is drawn when the canvas gets its size after the reply", async (_, canvas, firstWait, discs) => {
  // DSM waits longer because its corners come late: 500 ms pass before the first query and another
  // 500 between the version reply and the query for the corners.
  const page = await openCanvasPage(canvas, { start: { funcList: "314,339" }, size: [0, 0], firstWait });
  expect(page.shapes()).toEqual([]);
  await page.resize(640, 360);
  await page.pass(1000);
  expect([outlines(page).length > 0, page.discs().length, page.isMasked()]).toEqual([true, discs, false]);
});

test("the canvas tells the recorder's automatic calibration, not the switch", async () => {
  const page = await open();
  await page.tap("Settings");
  await page.tapId("autoCalibSwitch");
  // Tapping the switch changes only the form; the text on the canvas waits for a reply, which
  // follows the saved setting below.
  expect(page.texts()).toEqual(["Auto-cal: On"]);
  await page.tapId("optionSave");
  expect(page.sent.at(-1)).toBe("$DSMAUTOCALIB,0");
  await page.pass(1200);
  expect(page.texts()).toEqual(["Auto-cal: Off"]);
});

test("the automatic calibration is saved only once it was read", async () => {
  const page = await open(undefined, { commands: { $DSMAUTOCALIB: silent } });
  await page.tap("Settings");
  await page.tapId("optionSave");
  // Before a reply the switch shows a mere starting value. Saving that could change the recorder
  // unasked, so no setting is sent.
  expect([page.sent.at(-1), page.toast()]).toEqual(["$DSMAUTOCALIB", "Setup failed"]);
  await page.reply("$DSMAUTOCALIB,1;");
  await page.tapId("optionSave");
  expect(page.sent.at(-1)).toBe("$DSMAUTOCALIB,1");
});

test("what is set back right after a Save stays when the saved value is told", async () => {
  const page = await open();
  await page.tapId("btn-speedSave");
  const before = page.value("Speed");
  await page.enter("Speed", "77");
  await page.tapId("speedSaveOption");
  await page.tapId("btn-speedSave");
  await page.enter("Speed", before);
  // This reply tells the value saved before the field was set back. It is older than what the user
  // entered last and must not replace it.
  await page.reply("$GPSSIMUSPEED,77;");
  expect(page.value("Speed")).toBe(before);

  const isOn = () => document.querySelector("[role=switch]")?.getAttribute("aria-checked");
  await page.tap("Settings");
  await page.tapId("autoCalibSwitch");
  await page.tapId("optionSave");
  await page.tap("Settings");
  await page.tapId("autoCalibSwitch");
  // The same holds for the switch: it was saved as off and turned on again, so a reply of 0 must
  // leave it on.
  await page.reply("$DSMAUTOCALIB,0;");
  expect(isOn()).toBe("true");
});

// The id 1314 contains 314 but must not count as it, so ids have to be compared whole. With 339
// alone there is dragging without sides, and the rectangle setting goes out with no fields.
test.each([
  ["1314", "Refresh,Save", []],
  ["339", "Refresh,Save,Center", ["$NEWDSMCALIBRATION"]],
])("with the functions %s one alarm area and the head angles are shown", async (funcList, offered, first) => {
  const page = await open(funcList);
  expect([buttons(), page.discs()]).toEqual([offered, []]);
  page.sent.length = 0;
  await page.tapId("btn-save");
  page.vehicle.set("$DRIVERPOSITION,2");
  await page.pass(1500);
  // The angles come last because they are asked for only when the alarm area has been answered.
  expect(page.sent).toEqual([...first, face, alarmAreaQuery, anglesQuery]);
  expect(outlines(page)).toEqual(["200,40,440,40,440,240,200,240"]);
  expect(page.texts()).toEqual(["History:", "Turn angle: -12.480213", "Tilt angle: 4.105377"]);
});

test("a camera that is switched off is shown, and its face is calibrated by JSON", async () => {
  // This reply gives the page no slot, so it falls back to version 6, whose face command is the
  // JSON one. The function ids are not loaded either, which leaves just the two basic buttons.
  const page = await open(undefined, { commands: { $AIINFO: "$AIINFO,0*1;" }, firstWait: 1500 });
  expect([page.toast(), buttons()]).toEqual([noSupport, "Refresh,Save"]);
  expect(videoEvents(page.posted)[0]?.data).toEqual({ playArr: [{ ch: 2, streamType: 1 }] });
  await page.tapId("btn-save");
  expect([page.sent.at(-1), page.toast()]).toEqual([
    '$ALGPARAMSET,DSM1,{"fDmsYaw":0,"fDmsPitch":0,"SetDmsCalib":""}',
    "Setup succeeded",
  ]);
});

test("a recorder that left out its version is asked again before a face is calibrated", async () => {
  const page = await open(undefined, { commands: { $WEB3VERSION: silent } });
  page.vehicle.change("$WEB3VERSION", "$WEB3VERSION,TVK3.1.0;");
  page.sent.length = 0;
  // With no version known, this Save only starts a refresh. The version reply that the refresh
  // brings lets the second Save send the face command.
  await page.tapId("btn-save");
  expect(page.sent.filter((command) => command.includes("DSM1,"))).toEqual([]);
  await page.pass(2000);
  await page.tapId("btn-save");
  expect([page.sent.at(-1), page.toast()]).toEqual([face, "Setup succeeded"]);
});

test("Refresh makes up for a lost first reply", async () => {
  const page = await open(undefined, { commands: { $AIINFO: "" } });
  page.vehicle.change("$AIINFO", "$AIINFO,1*1;");
  // No slot is known yet, so Refresh asks $AIINFO again, and its reply sets off the rest of the
  // start as usual.
  await page.tap("Refresh");
  await page.pass(2000);
  expect([outlines(page), page.texts(), page.isMasked()]).toEqual([
    ["320,10,630,10,630,180,320,180"],
    ["Auto-cal: On"],
    false,
  ]);
});

test("HOD's guides follow the size without a query, and come back after a calibration", async () => {
  const page = await openCanvasPage(HodCanvas, { size: [1280, 720] });
  await page.resize(640, 360);
  await page.pass(300);
  // The guides are fixed in calibration space and halved here: 78,122 becomes 39,61 and 1216,665
  // becomes 608,332.5.
  expect(outlines(page)).toEqual(["39,61,281,61,281,299,39,299", "34,34,608,34,608,332.5,34,332.5"]);
  await page.tap("Save");
  await page.pass(1000);
  // A second after the Save the canvas is still empty; the guides return within the next 100 ms.
  expect(page.shapes()).toEqual([]);
  await page.pass(100);
  expect([page.sent, page.texts()]).toEqual([
    ["$AIINFO", "$DSMCALIBRATION,DSM2,1,1", "$AIINFO"],
    ["Steering wheel position"],
  ]);
});

test.each(["$AIINFO,1*0;", "$AIINFO,1*0,0*3;"])("HOD has no guides after %s", async ($AIINFO) => {
  const page = await openCanvasPage(HodCanvas, { commands: { $AIINFO }, firstWait: 1000 });
  expect([page.shapes(), page.toast()]).toEqual([[], noSupport]);
});
