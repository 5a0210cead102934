// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import CmsCanvas from "./CmsCanvas.vue";
import OmCanvas from "./OmCanvas.vue";

// The corner is let go at 200,60 on the canvas and saved as 400,120, since one canvas pixel stands
// for two of the recorder's. The rows differ in video channel, speed command, corner and saved
// area.
test.each([
  ["CMS", CmsCanvas, 4, "$GPSSIMUSPEED", { x: 240, y: 100 }, "400,120,800,200,1000,400,1100,640,180,640,280,400"],
  ["OM", OmCanvas, 2, "$OMAIPARAM", { x: 250, y: 80 }, "400,120,780,160,940,640,340,640"],
])("%s: a dragged area and the speed are saved and read again", async (name, canvas, ch, speed, corner, saved) => {
  const page = await openCanvasPage(canvas);
  const reading = ["$AIINFO", "$WEB3VERSION", speed, `$${name}ALARMCALIBGET`];
  // Taking the commands out with splice empties the list, so the check after the save sees just
  // what the save caused.
  expect([page.sent.splice(0), page.isMasked()]).toEqual([["$SYSTEMINFO", ...reading], false]);
  expect(videoEvents(page.posted)[0]?.data).toEqual({ playArr: [{ ch, streamType: 1 }] });

  await page.drag(corner, { x: 200, y: 60 });
  await page.tapId("saveOption");
  expect(page.toast()).toBe("Setup succeeded");
  await page.pass(1500);
  expect([page.isMasked(), page.discs()]).toEqual([true, []]);
  await page.pass(500);
  expect(page.sent.splice(0)).toEqual([`$${name}ALARMCALIBSET,${saved}`, ...reading]);
  expect([page.isMasked(), page.discs()[0]]).toEqual([false, { x: 200, y: 60 }]);

  await page.tapId("speedSetting");
  // 121 is refused without a command, so the list ends with a single setting, 120.
  for (const value of ["121", "120"]) {
    await page.enter("Speed", value);
    await page.tapId("saveSpeed");
  }
  expect([page.sent, page.vehicle.query(speed)]).toEqual([[`${speed},120`], `${speed},120;`]);
});

// The second column is the command at which the reading stops: OM is listed under CUSTOM instead
// of RUN, gets no slot, or has three numbers where four corners need eight.
test.each([
  [{ $SYSTEMINFO: "$SYSTEMINFO,RUN*ADAS-CMS,CUSTOM*OM;" }, "$SYSTEMINFO"],
  [{ $AIINFO: "$AIINFO,1*0,1*0,1*0,1*0,1*0,1*0,1*0,1*0,0*2;" }, "$AIINFO"],
  [{ $OMALARMCALIBGET: "$OMALARMCALIBGET,1,2,3;" }, "$OMALARMCALIBGET"],
])("with %j there is no area, and none is saved", async (commands, last) => {
  const page = await openCanvasPage(OmCanvas, { commands });
  await page.tapId("saveOption");
  expect([page.sent.at(-1), page.discs(), page.toast()]).toEqual([last, [], "Setup failed"]);
});

test("a short reply keeps the area, but not across a change of size", async () => {
  const page = await openCanvasPage(CmsCanvas);
  // Two numbers can't make six corners, so the refresh puts back the area it had hidden.
  page.vehicle.change("$CMSALARMCALIBGET", "$CMSALARMCALIBGET,1,2;");
  await page.tap("Refresh");
  await page.pass(1000);
  expect([page.isMasked(), page.discs().length]).toEqual([false, 6]);

  // The kept area was laid out for the former size, so the same short reply must not bring it back
  // now.
  await page.resize(320, 180);
  const before = page.discs();
  await page.drag({ x: 240, y: 100 }, { x: 150, y: 50 });
  expect(page.discs()).toEqual(before);
  await page.pass(2000);
  await page.tapId("saveOption");
  expect([page.sent.at(-1), page.discs(), page.toast()]).toEqual(["$CMSALARMCALIBGET", [], "Setup failed"]);
});
