// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { router } from "../../router.ts";
import ReversingCamera from "./ReversingCamera.vue";

// The received 2 counts as on and goes back as 1. Passage 3 is code 3, as channels count from 1,
// but the eighth trigger radio is code 7, as inputs count from 0. Five minutes become 300 seconds,
// and the trailing "x" returns untouched.
test("the choices are saved as codes, and the area is set for the channel on screen", async () => {
  const page = await openDevicePage(ReversingCamera, { commands: { $REARCAMERA: "$REARCAMERA,2,2,0,0,60,x;" } });
  await page.pass(200);
  await page.pick("Video channel", "Passage 3");
  await page.pick("Waiting time", "5 minutes");
  page.row("Trigger switch").querySelectorAll<HTMLElement>(".van-radio")[7]?.click();
  await page.tap("Save");
  await page.pass(200);
  expect(page.sent).toEqual(["$VIDEOLOSS", "$REARCAMERA", "$IOINFO", "$REARCAMERA,1,3,7,0,300,x"]);
  await page.tap("Set area");
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/reverseCanvas?ch=3");
});

// 45 seconds isn't among `waitingTimes`, yet a save without edits must not replace it or the other
// codes.
test("codes without a text go back as they came", async () => {
  const page = await openDevicePage(ReversingCamera, { commands: { $REARCAMERA: "$REARCAMERA,0,9,12,1,45;" } });
  expect(page.text()).not.toContain("Waiting time");
  await page.tap("Save");
  await page.pass(200);
  expect(page.sent).toContain("$REARCAMERA,0,9,12,1,45");
});
