// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { defineComponent, h, ref } from "vue";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { silent } from "../../../../test/devicePage.ts";
import { deliverLive, videoEvents } from "../../../../test/video/pageVideo.ts";
import { leaveOut } from "../../../sample/recorder/vehicle.ts";
import { callJSResult_Status } from "../../host/answers.ts";
import { goBackOnePage } from "../../kit/returnKey.ts";
import { router } from "../../router.ts";
import AdasCanvas from "../adas/AdasCanvas.vue";
import CmsCanvas from "../alarmArea/CmsCanvas.vue";
import BsdCanvas from "../bsd/BsdCanvas.vue";
import DsmCanvas from "../dsm/DsmCanvas.vue";
import PfsCanvas from "../passengers/PfsCanvas.vue";
import ReverseCanvas from "../reverse/ReverseCanvas.vue";
import { useAiFunction } from "./aiFunction.ts";
import CalibFrameView from "./CalibFrame.vue";
import { type CalibFrame, useCalibFrame } from "./useCalibFrame.ts";

/** A page whose figure is one disc in the middle of the picture, which the reply to "$AIINFO" brings. */
async function open(options: Parameters<typeof openCanvasPage>[1] = {}) {
  // Assigned only when the probe's setup runs, so it is usable once `openCanvasPage` has mounted
  // the probe. `load` below may name it earlier because it is called only later, by the first
  // timer or a change of size.
  let frame!: CalibFrame;
  const probe = defineComponent(() => {
    const x = ref<number>();
    const load = () => frame.send("$AIINFO");
    // Two words are needed here: with a single entry `useAiFunction` takes that entry and doesn't
    // read the route's word. The numbers are places among the reply's fields counted from 0, so
    // "bsd1" reads the fourth one.
    const ai = useAiFunction({ bsd1: 3, bsd2: 4 });
    frame = useCalibFrame({
      ai,
      first: { delay: 500, run: load },
      load,
      retry: { every: 200, tries: 10 },
      leave: { delay: 200, before: () => frame.change(["$GPSSIMUSPEED,0"]) },
      masksReplies: true,
      replies: {
        $AIINFO(fields) {
          // This has to come before `show`: a change of camera sets `ready` to false, and `show`
          // sets it to true again. The other way round, the figure would be on the canvas but
          // could be neither dragged nor sent.
          if (!ai.takeSlot(frame, fields)) return;
          // Because of `masksReplies`, the mask was opened just before this handler ran.
          frame.mask(false);
          // The scale is read inside the callback because `show` runs it only once the canvas has
          // a size, which may be several retries later. On a canvas 640 wide the scale is 640 /
          // 1280 = 0.5, which puts the disc at 320.
          frame.show(() => {
            x.value = 640 * frame.scaleObj.value.widthScale;
          });
        },
      },
      draw: () => (x.value ? [{ disc: { x: x.value, y: 0 }, radius: 1, color: "red" }] : []),
    });
    return () => h(CalibFrameView, { frame });
  });
  // `options` comes last, so a test that gives its own `start` replaces this one as a whole.
  const page = await openCanvasPage(probe, { start: { param: "BSDCanvas@bsd1@remote" }, ...options });
  // One entry for each video event: its camera, or "off" where the event names none. Cameras are
  // counted from 1 here but from 0 in "$AIINFO", so the slot "1*0" appears as "1".
  const cameras = () =>
    videoEvents(page.posted).map(({ data }) => JSON.stringify(data).match(/"ch":(\d)/)?.[1] ?? "off");
  return { ...page, frame, cameras, hasFinished: () => page.posted.some(({ code }) => code === 10000) };
}

test("from the menu: shows the slot's camera, follows it to another, and leaves the tool with nothing under way", async () => {
  const page = await open();
  expect([page.sent, page.cameras(), page.discs()]).toEqual([["$AIINFO"], ["3"], [{ x: 320, y: 0 }]]);
  expect(document.body.style.transform).toBe("rotate(90deg)");

  // No key of `replies` occurs in this text, so it is dropped before the mask would be opened.
  await page.reply("$BUS,1;");
  expect(page.isMasked()).toBe(false);
  await page.reply("$AIINFO,0*0,0*0,0*0,1*0;");
  await page.pass(500);
  expect(page.cameras()).toEqual(["3", "off", "1"]);

  // A "Success" plans a new load after 1000 ms. Return is tapped at 900 ms, so that timer runs out
  // while the page is leaving and must send nothing.
  callJSResult_Status("Success");
  await page.pass(900);
  await page.tapId("UniformReturn-btn-return");
  // A reply that comes during the 200 ms of leaving must neither open the mask nor switch the
  // camera to 2. That is why `isLeaving` is tested before anything else is done with a reply.
  await page.reply("$AIINFO,0*0,0*0,0*0,1*1;");
  await page.pass(199);
  expect([page.hasFinished(), page.isMasked(), document.body.style.transform]).toEqual([false, false, ""]);
  await page.pass(3000);
  expect(page.hasFinished()).toBe(true);
  expect(page.sent.filter((command) => command !== "$IOSTATE,0")).toEqual(["$AIINFO", "$GPSSIMUSPEED,0"]);
  expect(page.cameras()).toEqual(["3", "off", "1", "off"]);
});

test("a Save under way is told before the page goes; after a failure it stays, and a second tap leaves at once", async () => {
  const page = await open({ delay: 1000, commands: { $GPSSIMUSPEED: { set: (fields) => fields[0] !== "1" } } });
  // Return is tapped while the answer to the setting is still 1000 ms away, so the result has to
  // be shown with the page still there. The recorder refuses speed 1 and takes any other,
  // including the 0 that `before` sends on leaving.
  const saveAndLeave = async (speed: number) => {
    page.frame.change([`$GPSSIMUSPEED,${speed}`]);
    await page.tapId("btn-return");
    await page.pass(1000);
    return [page.toast(), page.hasFinished()];
  };
  expect(await saveAndLeave(1)).toEqual(["Setup failed", false]);
  await page.pass(5000);
  expect([page.hasFinished(), page.discs()]).toEqual([false, [{ x: 320, y: 0 }]]);
  expect(await saveAndLeave(2)).toEqual(["Setup succeeded", false]);
  await page.tapId("btn-return");
  await page.pass(200);
  expect(page.hasFinished()).toBe(true);
});

test("from another page: takes the slot that it names and goes back to it", async () => {
  const page = await open({ path: "/BSDCanvas?jump=0&calibStr=bsd2" });
  // `router.back` is looked up at the moment of leaving, so the spy must be in place before the
  // tap. The mere presence of `jump` in the route decides for going back; its value "0" doesn't
  // count as false.
  const back = vi.spyOn(router, "back").mockImplementation(() => {});
  await page.tapId("btn-return");
  await page.pass(200);
  expect([page.cameras()[0], back.mock.calls.length, page.hasFinished()]).toEqual(["4", 1, false]);
});

// An unknown word stops the page on mounting, before anything is asked. A missing slot and a slot
// without a camera both give a channel that is NaN, which fails `channel >= 0`. Only the slot that
// is off still names a camera, "0*1", so that one is shown, as "2", though without a figure.
test.each([
  ["an unknown word", { start: { param: "BSDCanvas@bsd9@remote" } }, []],
  ["a missing slot", { commands: { $AIINFO: "$AIINFO,1*0;" } }, []],
  ["a slot without a camera", { commands: { $AIINFO: "$AIINFO,1*0,1*0,1*0,1;" } }, []],
  ["a slot that is off", { commands: { $AIINFO: "$AIINFO,1*0,1*0,1*0,0*1;" } }, ["2"]],
])("%s is told and brings no figure", async (_, options, cameras) => {
  const page = await open({ ...options, firstWait: 1500 });
  expect([page.toast(), page.cameras(), page.discs()]).toEqual([
    expect.stringContaining("not AI enabled"),
    cameras,
    [],
  ]);
});

test("a changed size loads the figure once, and until it is there none is sent", async () => {
  const page = await open();
  // Less than half a pixel more is no change of size, so nothing is loaded anew.
  await page.resize(640.4, 360.4);
  await page.pass(1000);
  expect(page.sent).toHaveLength(1);

  page.vehicle.change("$AIINFO", { query: () => null });
  // Each event restarts the wait, so five of them lead to one load.
  for (let event = 0; event < 5; event++) {
    await page.resize(800, 450);
    await page.pass(100);
  }
  await page.pass(299);
  expect(page.sent).toHaveLength(1);
  await page.pass(1);
  // The new size has made the old figure invalid and the recorder is silent, so `save` passes on
  // null without calling the function that makes the settings.
  page.frame.save(() => ["$GPSSIMUSPEED,1"]);
  await page.pass(0);
  expect([page.sent, page.toast()]).toEqual([["$AIINFO", "$AIINFO"], "Setup failed"]);

  // "1*2" is the camera that is shown already, so the video goes on. The disc now lies at 640 *
  // 800 / 1280 = 400.
  await page.reply("$AIINFO,0*0,0*0,0*0,1*2;");
  page.frame.save(() => ["$GPSSIMUSPEED,1"]);
  expect([page.discs(), page.sent.at(-1)]).toEqual([[{ x: 400, y: 0 }], "$GPSSIMUSPEED,1"]);
});

// While an answer is awaited the figure can't be dragged, and a reading may still replace it. From
// the first drag that takes effect, no late answer may move it any more.
test.each([
  ["CMS, Save", 3, CmsCanvas, "saveOption"],
  ["PFS, Save", 3, PfsCanvas, "saveOption"],
  ["PFS, Refresh", 3, PfsCanvas, "reGetData"],
  ["PFS, Refresh", 6, PfsCanvas, "reGetData"],
  ["reversing camera, Save", 3, ReverseCanvas, "btn-reset"],
  ["reversing camera, Refresh", 3, ReverseCanvas, "btn-save"],
])("%s: with answers that take %i seconds, what was dragged afterwards stays", async (_, seconds, canvas, button) => {
  const page = await openCanvasPage(canvas, {
    path: "/?ch=1",
    start: { funcList: "336" },
    delay: seconds * 1000,
    firstWait: 16_000,
  });
  const dragBy = async (dx: number) => {
    const [{ x, y } = { x: 0, y: 0 }] = page.discs();
    await page.drag({ x, y }, { x: x + dx, y });
  };
  await dragBy(10);
  await page.tapId(button);
  let kept: unknown;
  // Forty steps of 500 ms span 20 seconds, longer than the slowest answers. The drags go one pixel
  // back and forth, so that the handle stays where it is. `kept` is set only when a drag has
  // really moved the disc, and is compared at the start of each later step.
  for (let step = 0; step < 40; step++) {
    const before = page.discs();
    if (kept) expect(before).toEqual(kept);
    await dragBy(step % 2 ? 1 : -1);
    if (before[0]?.x !== page.discs()[0]?.x) kept = page.discs();
    await page.pass(500);
  }
  expect(kept).toBeDefined();
});

test.each([
  ["ADAS", AdasCanvas, "new-btn-save"],
  ["BSD", BsdCanvas, "btn-save"],
  ["CMS", CmsCanvas, "saveOption"],
  ["DSM", DsmCanvas, "btn-save"],
  ["PFS", PfsCanvas, "saveOption"],
  ["reversing camera", ReverseCanvas, "btn-reset"],
])("%s: Return asks before it drops what was dragged and not saved", async (_, canvas, save) => {
  const start = { param: "BSDCanvas@bsd1@remote", funcList: "314,336,339" };
  const page = await openCanvasPage(canvas, { path: `/ADASCanvas?ch=1&adasInfo=["165","50","120","100"]`, start });
  async function asks() {
    goBackOnePage();
    await page.pass(0);
    // A dialog that was closed can stay in the document with `display: none`, so only a visible
    // one counts.
    return document.querySelector(".van-dialog:not([style*=none])") !== null;
  }
  const [{ x, y } = { x: 0, y: 0 }] = page.discs();
  await page.drag({ x, y }, { x: x + 9, y });
  expect(await asks()).toBe(true);
  await page.tap("Cancel");
  await page.pass(500);
  await page.tapId(save);
  expect(await asks()).toBe(false);
});

test("a speed that is set leaves what was dragged unsaved", async () => {
  const page = await openCanvasPage(AdasCanvas, { path: "/ADASCanvas" });
  const [{ x, y } = { x: 0, y: 0 }] = page.discs();
  await page.drag({ x, y }, { x: x + 9, y });
  await page.tapId("btn-speedSave");
  await page.enter("Speed", "33");
  await page.tapId("speedSaveOption");
  // Longer than the second after which `tell` reads the figure anew. Such a reading would replace
  // the dragged figure and count it as unchanged, and then no question would come.
  await page.pass(3000);
  goBackOnePage();
  await page.pass(0);
  expect(page.text()).toContain("haven't been saved");
});

test.each([
  ["ADAS", AdasCanvas, "btn-speedSave", "speedSaveOption"],
  ["DSM", DsmCanvas, "btn-speedSave", "speedSaveOption"],
  ["CMS", CmsCanvas, "speedSetting", "saveSpeed"],
])(
  "%s: a phone that is turned keeps what is typed in an open panel, and reads anew once it is closed",
  async (_, canvas, panel, save) => {
    const page = await openCanvasPage(canvas, { path: "/ADASCanvas" });
    await page.tapId(panel);
    await page.enter("Speed", "33");
    const asked = page.sent.length;
    await page.resize(800, 450);
    await page.pass(5000);
    // An open panel holds the new load back: the page looks again every 200 ms and asks nothing
    // until the panel is closed.
    expect([page.value("Speed"), page.sent.length]).toEqual(["33", asked]);
    await page.tapId(save);
    expect(page.sent.at(-1)).toBe("$GPSSIMUSPEED,33");
    await page.pass(500);
    // The speed command itself accounts for the one. A load after its "Success" would take 1000
    // ms, so what is sent within 500 ms comes from the change of size that was held back.
    expect(page.sent.length).toBeGreaterThan(asked + 1);
  },
);

test.each([
  ["PFS", PfsCanvas, "reGetData", "$AJSPFSINFO"],
  ["reversing camera", ReverseCanvas, "btn-save", "$REARZONEPOS"],
])("%s: after a Refresh the figure pales until it has come, although the first answer is lost", async (...row) => {
  const [, canvas, button, command] = row;
  const page = await openCanvasPage(canvas, { path: "/?ch=1", start: { funcList: "336" } });
  const isFixed = () => document.querySelector("#canvasPaint.fixed") !== null;
  // The reply has to be fetched before the command is silenced, so that it can be put back
  // afterwards.
  const reply = page.vehicle.query(command);
  page.vehicle.change(command, silent);
  const seen = [isFixed()];
  await page.tapId(button);
  seen.push(isFixed());
  page.vehicle.change(command, String(reply));
  await page.pass(5500);
  expect([...seen, isFixed()]).toEqual([false, true, false]);
});

// Both cases end without a figure. In the second one the question was answered, so the wait in
// `send` ends without a word, and the first message is gone by then.
test.each([
  ["a figure that never comes is told", { $AIINFO: silent }, 10_000, "Query failed, please try again later"],
  ["a camera without its function is told once", { $AIINFO: "$AIINFO,1*0,1*0,1*0,0*1;" }, 10_000, undefined],
])("%s", async (_, commands, ms, toast) => {
  const page = await open({ commands, firstWait: 600 });
  await page.pass(ms);
  expect(page.toast()).toBe(toast);
});

test.each([
  ["CMS", CmsCanvas, "speedSetting", "Speed"],
  ["BSD", BsdCanvas, "btn-setting", "Camera Installation Height"],
])("%s: what is typed in a panel before the first answers stays", async (_, canvas, button, field) => {
  const page = await openCanvasPage(canvas, {
    start: { param: "BSDCanvas@bsd1@remote" },
    delay: 3000,
    firstWait: 500,
  });
  await page.tapId(button);
  await page.enter(field, "33");
  await page.pass(16_000);
  expect(page.value(field)).toBe("33");
});

test.each([
  ["ADAS", AdasCanvas],
  ["BSD", BsdCanvas],
  ["CMS", CmsCanvas],
])("%s: the figure comes although the recorder leaves out every fifth question", async (_, canvas) => {
  const start = { param: "BSDCanvas@bsd1@remote" };
  const page = await openCanvasPage(canvas, { path: "/ADASCanvas", start, firstWait: 0 });
  leaveOut(page.vehicle, 5);
  await page.pass(10_000);
  expect(page.discs()).not.toEqual([]);
});

test("nothing can be dragged on a camera that sends no picture, only its sound", async () => {
  const page = await openCanvasPage(CmsCanvas, { isDark: true });
  // The pane has no picture, and without one `isDraggable` refuses the touch.
  deliverLive(4, "d5d5d5d5", 6);
  const before = page.discs();
  await page.drag(before[0] ?? { x: 0, y: 0 }, { x: 200, y: 60 });
  expect([page.discs(), document.querySelectorAll(".video .van-loading").length]).toEqual([before, 1]);
});

// The figure is asked for at 500 ms, and ten tries 200 ms apart end about 2500 ms after the start.
// A size that comes at 2700 ms is too late for them. Only 200 ms pass after it, less than the 300
// ms that a resize waits before it loads anew, so a disc can come only from a retry.
test.each([
  [2500, [{ x: 320, y: 0 }]],
  [2700, []],
])("a figure waits ten tries for a canvas that gets its size after %i ms", async (firstWait, discs) => {
  const page = await open({ size: [0, 360], firstWait });
  await page.resize(640, 360);
  await page.pass(200);
  expect(page.discs()).toEqual(discs);
});
