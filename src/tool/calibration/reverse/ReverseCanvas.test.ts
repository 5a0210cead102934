// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openCanvasPage } from "../../../../test/canvasPage.ts";
import { videoEvents } from "../../../../test/video/pageVideo.ts";
import ReverseCanvas from "./ReverseCanvas.vue";

/**
 * Half of the 704 by 576 space in both directions, so a canvas pixel counts as two in a command.
 */
const open = (options = {}) =>
  openCanvasPage(ReverseCanvas, { path: "/reverseCanvas?ch=3", size: [352, 288], ...options });

// The two accepted steps of 15 pixels bring the bottom left point to 16,270, saved as 32*540. Its
// partner mirrors it about x 176, at 336,270, and the middle points slide onto the new lines. The
// step down by 100 would leave the picture.
test("a dragged zone is saved in the recorder's space and read again a second later", async () => {
  const page = await open();
  expect(videoEvents(page.posted)[0]?.data).toEqual({ playArr: [{ ch: 3, streamType: 1 }] });
  // The refused step in between is dropped: the point goes on from where it stood.
  await page.drag({ x: 50, y: 270 }, { x: 35, y: 270 }, { x: 35, y: 370 }, { x: 20, y: 370 });
  // One point isn't a zone, so this reply must not replace the dragged one.
  await page.reply("$REARZONEPOS,1*1;");
  await page.tap("Save");
  expect([page.sent.at(-1), page.toast()]).toEqual([
    "$REARZONEPOS,32*540,672*540,102*440,602*440,172*340,532*340,242*240,462*240",
    "Setup succeeded",
  ]);
  // The new reading has begun but isn't answered yet: the handles are gone until the zone is back.
  await page.pass(1000);
  expect([page.isMasked(), page.discs()]).toEqual([true, []]);
  await page.pass(100);
  expect([page.isMasked(), page.discs()[0]]).toEqual([false, { x: 16, y: 270 }]);

  await page.tap("Refresh");
  expect([page.isMasked(), page.discs().length]).toEqual([false, 8]);
});

test("a zone that is hidden while it is read anew isn't saved", async () => {
  const page = await open();
  await page.tap("Save");
  // From here on a query brings no zone, so the reading after the Save leaves the canvas without
  // one.
  page.vehicle.change("$REARZONEPOS", { query: () => null });
  await page.pass(17_000);
  await page.tap("Save");
  // The last thing sent is the bare query, which shows that the second Save sent no setting.
  expect([page.discs(), page.sent.at(-1), page.toast()]).toEqual([[], "$REARZONEPOS", "Setup failed"]);
});

test("without a camera there is no picture, and without a zone nothing is saved", async () => {
  // The reply has one point and an unreadable one instead of eight.
  const page = await open({ path: "/reverseCanvas", commands: { $REARZONEPOS: "$REARZONEPOS,1*1,x;" } });
  expect([page.isMasked(), page.discs(), videoEvents(page.posted)]).toEqual([false, [], []]);
  await page.tap("Save");
  expect([page.sent, page.toast()]).toEqual([["$REARZONEPOS"], "Setup failed"]);
});
