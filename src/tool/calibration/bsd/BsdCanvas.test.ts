// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { callJSResult_Status } from "../../host/answers.ts";
import { postAN } from "../../host/postAN.ts";
import { useCarStore } from "../../stores.ts";
import BsdCanvas from "./BsdCanvas.vue";

/** The sample's BSD1 is an ordinary camera, its BSD2 a fisheye. */
async function open(word: string, { functions = "", wait = 4000, commands = {} } = {}) {
  const page = await openCanvasPage(BsdCanvas, {
    start: { param: `BSDCanvas@${word}@remote` },
    firstWait: 0,
    commands,
  });
  // The function list has to be in the store before any time passes, because the first fetch
  // already depends on it.
  useCarStore().setFunctionListStr(functions);
  await page.pass(wait);
  return {
    ...page,
    speeds: () => document.querySelector(".speedSet")?.textContent,
    // The comma in the pattern keeps the bare query "$BSDAIPARAM" out, so that settings alone are
    // counted.
    settings: () => page.sent.filter((command) => /^\$(ALGPARAMSET|BSDAIPARAM),/.test(command)),
    // Read from the vehicle and not from the canvas, so a test sees what was really stored.
    zones: () => page.vehicle.query(`$ALGPARAMGET,${word.toUpperCase()},{"SetBsdCalib":0}`),
  };
}

test("a fetch sets the calibration mode in silence and asks in its order; a dragged side is saved", async () => {
  const page = await open("bsd1", { functions: "5,13190" });
  expect(page.sent).toEqual([
    "$AIINFO",
    "$BSDCALIBMODE,2,3",
    '$ALGPARAMGET,BSD1,{"SetAutoCreateWarnAreaPts":"","SetBsdInstallType":"","SetAttachTurnRightLight":""}',
    '$ALGPARAMGET,BSD1,{"SetBsdAlarmSpeedLimit":"","SetBsdWarnAreaDouble":"","SetBsdInstallType":""}',
    "$BSDCHNINFO",
    "$BSDAIPARAM",
    '$ALGPARAMGET,BSD1,{"SetBsdCalib":0,"SetBsdCalibLine":"","SetAutoCreateWarnAreaPts":"","SetAttachTurnRightLight":""}',
  ]);
  expect([page.toast(), page.speeds(), page.discs()[3]]).toEqual([undefined, "0/30", { x: 335, y: 215 }]);

  // The first touch lies 20 pixels below the disc and moves nothing. The second lies 15 pixels
  // beside it and takes the whole side from x 335 to 351. That is 32 recorder pixels, so its ends
  // go from 520 and 820 to 552 and 852. The touch's y of 100 has no effect, as a side slides
  // sideways.
  await page.drag({ x: 335, y: 235 }, { x: 300, y: 235 });
  await page.drag({ x: 350, y: 215 }, { x: 351, y: 100 });
  // A zone of one point is unusable and must not replace the zones on the canvas; the save below
  // still sends four points for each.
  await page.reply('$BSD1,{"nFirstRcPts":[{"x":1,"y":1}]};');
  await page.tapId("btn-save");
  const points = (...values: number[]) => [0, 2, 4, 6].map((place) => ({ x: values[place], y: values[place + 1] }));
  // Neighbouring zones share a side, so the dragged one, 552,200 to 852,660, has to appear in both
  // the second and the third.
  const zones = {
    nFirstRcPts: points(260, 200, 390, 200, 480, 660, 140, 660),
    nSecondRcPts: points(390, 200, 552, 200, 852, 660, 480, 660),
    nThirdRcPts: points(552, 200, 650, 200, 1160, 660, 852, 660),
  };
  expect(page.settings()).toEqual([`$ALGPARAMSET,BSD1,${JSON.stringify({ SetBsdCalib: 0, ...zones })}`]);
  expect(page.toast()).toBe("Setup succeeded");
  await page.pass(1000);
  expect([page.isMasked(), page.discs()]).toEqual([true, []]);
  await page.pass(3000);
  expect([page.isMasked(), page.discs()[3]]).toEqual([false, { x: 351, y: 215 }]);
});

test("what is typed right after a Save stays, and all is read again once the panel is closed", async () => {
  const page = await open("bsd1");
  await page.tapId("btn-save");
  await page.tapId("btn-setting");
  await page.enter("Camera Installation Height", "123");
  // Long enough for the fetch that follows a save, which would have overwritten the typed height
  // had the open panel not held it back.
  await page.pass(5000);
  expect(page.value("Camera Installation Height")).toBe("123");
  const asked = page.sent.length;
  await page.tapId("btn-optionSave");
  await page.pass(400);
  // The height is sent as ten times what was typed: 123 becomes 1230.
  expect(page.settings().at(-1)).toContain('"fCameraHeight":1230');
  expect(page.sent.slice(asked)).toContain("$AIINFO");
});

test("leaving also ends the mode of a camera that was shown before", async () => {
  const page = await open("bsd1");
  // This reply moves BSD1 from camera 3 to camera 6 while the page is open. Both modes were
  // switched on by then, so both have to be switched off on leaving.
  await page.reply("$AIINFO,1*0,1*1,1*3,1*5;");
  await page.tapId("btn-return");
  await page.pass(3000);
  const modes = page.sent.filter((command) => command.startsWith("$BSDCALIBMODE"));
  expect(modes.map((command) => command.slice(-3))).toEqual(["2,3", "2,6", "0,3", "0,6"]);
});

// After 100 ms "$AIINFO" has not been asked yet, so the page knows no camera whose mode it could
// end and sends nothing. After 650 ms the mode is on and has to be ended.
test.each([
  [100, []],
  [650, ["$AIINFO", "$BSDCALIBMODE,2,4", "$BSDCALIBMODE,0,4"]],
])("leaving after %i ms ends the mode of the camera, if it is known by then", async (wait, sent) => {
  const page = await open("bsd2", { wait });
  await page.tapId("btn-return");
  await page.pass(3000);
  expect(page.sent.filter((command) => command !== "$IOSTATE,0")).toEqual(sent);
  expect(page.posted.map(({ code }) => code)).toContain(10000);
});

test("handles follow the mode at once, and zones that were shown inward are saved where they were", async () => {
  const page = await open("bsd2");
  const before = page.zones();
  const counts = [page.discs().length];
  await page.tapId("btn-setting");
  // An ordinary camera has 5 handles and 12 in its advanced mode, a fisheye 2 and 8. The third
  // step gives 2, so the advanced mode of the one type doesn't carry over to the other.
  for (const act of [
    () => page.choose("Camera Type", "Ordinary Camera"),
    () => page.tapId("ordinaryHighModeSwitch"),
    () => page.choose("Camera Type", "Ultra-wide-angle Camera"),
    () => page.tapId("btn-highModeSwitch"),
  ]) {
    await act();
    counts.push(page.discs().length);
  }
  expect(counts).toEqual([2, 5, 12, 2, 8]);

  await page.click("[id$=btn-option-nav] .van-nav-bar__left");
  await page.tapId("btn-save");
  await page.pass(4000);
  // The first disc is drawn well inside the picture, yet a save without a drag must leave the
  // stored zones exactly as they were.
  expect([page.zones(), page.discs()[0]]).toEqual([before, { x: 72.5, y: 347.5 }]);
  // Let go about two pixels from the left and the bottom edge of the canvas, the corner is saved
  // on the edges themselves, at 0,720.
  await page.drag({ x: 72, y: 347 }, { x: 2, y: 358 });
  await page.tapId("btn-save");
  expect(page.zones()).toContain('"nFirstRcPts":[{"x":0,"y":720},{"x":200,"y":540}');
});

test("a horizon that is swiped out of the picture stops at its edge, and can be taken back", async () => {
  const page = await open("bsd1");
  await page.drag(page.discs()[0] ?? { x: 0, y: 0 }, { x: 300, y: -200 });
  expect(page.discs()[0]?.y).toBe(0);
  await page.tapId("btn-save");
  // The pattern also accepts a minus sign, so that a corner stored above the picture would show up
  // as a minimum below 0.
  const heights = [...(page.zones()?.matchAll(/"y":(-?\d+)/g) ?? [])].map(([, y]) => Number(y));
  expect(Math.min(...heights)).toBe(0);
  await page.pass(4000);
  // At y 0 the disc lies on the very edge and must still be within reach of a touch.
  await page.drag(page.discs()[0] ?? { x: 0, y: 0 }, { x: 300, y: 50 });
  expect(page.discs()[0]?.y).toBe(50);
});

test("another position brings new zones, and the speeds go with the options", async () => {
  const page = await open("bsd3", { functions: "319" });
  await page.tapId("btn-setting");
  await page.choose("Camera Type", "Ultra-wide-angle Camera");
  expect(page.value("Camera Installation Location")).toBe("Front");
  await page.choose("Camera Type", "Ordinary Camera");
  expect(page.value("Camera Installation Location")).toBe("Right Front");
  await page.choose("Camera Installation Location", "Right Rear");
  await page.tapId("btn-rightAttachSwitch");
  // A height of .5 is refused, and the speeds, which go with the options, are held back too. So
  // neither of the two commands is sent.
  await page.enter("Camera Installation Height", ".5");
  await page.tapId("optionSave");
  expect([page.settings(), page.toast()]).toEqual([[], "Setup failed"]);

  await page.enter("Camera Installation Height", "180");
  await page.tapId("optionSave");
  // The options go first. In the speeds, 3 is the camera of BSD3, 1 the right-turn link switched
  // on above, and 0 and 30 the range.
  expect(page.settings()).toEqual([expect.stringContaining('"fCameraHeight":1800,'), "$BSDAIPARAM,3*1*0*30"]);
  await page.pass(4000);
  expect(page.discs()[0]).toEqual({ x: 130, y: 100 });
});

// The last column counts the fetches after the first one. Two successes bring two, and a failure
// of the speeds leaves the one that the options brought. Once the options have failed, a later
// "Success" changes neither the message nor the count.
test.each([
  ["Success", 0, "Success", "Setup succeeded", 2],
  ["Success", 0, "Fail", "Setup failed", 1],
  ["Success", 1050, "Fail", "Setup failed", 1],
  ["Fail", 0, "Success", "Setup failed", 0],
])("options: %s, and %i ms later the speeds: %s", async (first, pause, second, toast, fetches) => {
  const page = await open("bsd1", { functions: "319" });
  // With sending replaced by nothing, the vehicle never answers by itself, and the test decides
  // when each status arrives.
  vi.spyOn(postAN, "ANsendSetting").mockImplementation(() => {});
  await page.tapId("btn-setting");
  await page.tapId("optionSave");
  callJSResult_Status(first);
  await page.pass(pause);
  callJSResult_Status(second);
  await page.pass(0);
  expect(page.toast()).toBe(toast);
  await page.pass(4000);
  expect(page.sent.filter((command) => command === "$AIINFO")).toHaveLength(1 + fetches);
});

test("zones that a fetch has hidden and not brought back aren't saved", async () => {
  const page = await open("bsd1");
  page.vehicle.change("$ALGPARAMGET", { query: () => null });
  await page.tapId("btn-refresh");
  // Long enough for the retries to run out, so the zones stay hidden and there is nothing a save
  // could send.
  await page.pass(16_000);
  await page.tapId("btn-save");
  expect([page.discs(), page.settings(), page.toast()]).toEqual([[], [], "Setup failed"]);
});

test("an older recorder has a range for each direction", async () => {
  const page = await open("bsd2");
  expect(page.speeds()).toBe("0/15");
  await page.tapId("speedSetting");
  await page.choose("Direction", "Left");
  expect(page.speeds()).toBe("5/30");
  // The left range starts at 5, so 4 fails for being below the minimum, while 51 and .5 fail as
  // values of their own. With 50, the range 5 to 50 is sent for the left direction alone.
  for (const [max, toast] of [
    ["4", "Minimum speed cannot be greater than maximum speed"],
    ["51", "Speed must be between 0 and 50"],
    [".5", "Speed must be between 0 and 50"],
    ["50", "Setup succeeded"],
  ] as const) {
    await page.enter("Maximum speed", max);
    await page.tapId("speedOptionSave");
    expect(page.toast()).toBe(toast);
  }
  expect(page.settings()).toEqual(['$ALGPARAMSET,BSD2,{"nLeftAlarmSpeedLimit":[5,50],"SetBsdAlarmSpeedLimit":""}']);
});

test.each([
  ["Minimum Speed", "319", "$BSDAIPARAM"],
  ["Direction", "", "$BSDCHNINFO"],
])("%s: what is set after a Refresh stays when a lost answer comes after all", async (label, functions, command) => {
  const page = await open("bsd2", { functions });
  const answer = page.vehicle.query;
  // Loses exactly one answer: the first matching query puts the real function back before it
  // returns null, so the retry is answered.
  page.vehicle.query = (query) => {
    if (query !== command) return answer(query);
    page.vehicle.query = answer;
    return null;
  };
  await page.tapId("btn-refresh");
  await page.pass(3000);
  await page.tapId("speedSetting");
  if (functions) await page.enter(label, "7");
  else await page.choose(label, "Left");
  const set = page.value(label);
  await page.pass(5000);
  // The command was sent three times: by the first fetch, by the refresh whose answer was lost,
  // and by the retry. The retry's answer comes after the user's change and must not undo it.
  expect([page.value(label), page.sent.filter((query) => query === command).length]).toEqual([set, 3]);
});

test("a camera keeps its one range when its direction is told last, and the right-turn link that was told or sent", async () => {
  const page = await open("bsd1", { functions: "319" });
  await page.reply("$BSDCHNINFO,BSD1*2*2;");
  expect(page.speeds()).toBe("0/30");

  const saveSpeeds = async () => {
    await page.tapId("speedSetting");
    await page.tapId("speedOptionSave");
    return page.settings().at(-1);
  };
  const link = async (button: string) => {
    await page.tapId("btn-setting");
    await page.tapId("btn-rightAttachSwitch");
    await page.click(button);
  };
  // Closing the panel by its navigation bar sends no options, so the speeds still carry the link
  // as 0. The second press of the switch then gives 1, which shows that the unsaved first one had
  // been dropped.
  await link("[id$=btn-option-nav] .van-nav-bar__left");
  expect(await saveSpeeds()).toBe("$BSDAIPARAM,1*0*0*30");
  await page.pass(5000);
  await link("[id$=optionSave]");
  expect(await saveSpeeds()).toBe("$BSDAIPARAM,1*1*0*30");
});

test("speeds that were refused don't go with the options either", async () => {
  const page = await open("bsd1", { functions: "319" });
  await page.tapId("speedSetting");
  // 40 lies above the maximum of 30. The refused value stays in the form, so saving the options
  // fails with the same message and sends nothing.
  await page.enter("Minimum Speed", "40");
  await page.tapId("speedOptionSave");
  await page.tapId("btn-setting");
  await page.tapId("optionSave");
  expect([page.settings(), page.toast()]).toEqual([[], "Minimum speed cannot be greater than maximum speed"]);
});

test.each(["", "319"])("with the functions '%s', each setting waits for its own reply", async (functions) => {
  const silent = { query: () => null };
  const page = await open("bsd1", { functions, wait: 16_000, commands: { $ALGPARAMGET: silent, $BSDAIPARAM: silent } });
  // Neither options, zones nor speeds have been answered, so none of the save buttons may send
  // values that the recorder never told.
  for (const id of ["btn-save", "btn-setting", "optionSave", "speedSetting", "speedOptionSave"]) await page.tapId(id);
  expect([page.settings(), page.toast()]).toEqual([[], "Setup failed"]);

  // With function 319 the range comes from "$BSDAIPARAM", so this reply leaves it at 0/0; without
  // it, the right-hand limits are taken.
  await page.reply('$BSD1,{"SetBsdAlarmSpeedLimit":"","nRightAlarmSpeedLimit":[3,33]};');
  expect(page.speeds()).toBe(functions ? "0/0" : "3/33");
  await page.reply('$BSD1,{"SetAttachTurnRightLight":"","nBsdCameraType":1,"fCameraHeight":10};');
  await page.tapId("optionSave");
  // The options alone are sent, because with function 319 the speeds are still waiting for their
  // own reply.
  expect(page.settings()).toEqual([expect.stringContaining('{"fCameraHeight":10,"nBsdCameraType":1,')]);
});
