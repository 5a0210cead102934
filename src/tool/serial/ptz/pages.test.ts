// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { router } from "../../router.ts";
import PTZInfo from "./PTZInfo.vue";
import PTZSettings from "./PTZSettings.vue";

const commands = { $YUNTAIPARAM: "$YUNTAIPARAM,4*9600*8*1*2*1*1*0,1*2400*8*1*79*1*2*0*x,9*300;" };

test("the list shows the channels, opens one, and says when there are none", async () => {
  const page = await openDevicePage(PTZSettings, { commands });
  const card = (position: number) => document.getElementById(`src-views-phaseTwo-PTZSettings-btn-item-${position}`);
  expect(card(0)?.textContent).toMatch(/Passage 4.*8 {2}bit.*Even parity check.*Pelco-p/s);
  expect(card(1)?.textContent).not.toContain("parity");
  card(1)?.click();
  await expect.poll(() => router.currentRoute.value.fullPath).toBe("/PTZInfo?channel=1");
  callJSResult("$YUNTAIPARAM;");
  await page.pass(0);
  expect(page.text()).toContain("does not support pan tilt zoom");
});

test("a channel goes back where it was found, between the others as they came", async () => {
  const page = await openDevicePage(PTZInfo, { path: "/PTZInfo?channel=1", commands });
  expect(page.row("Check digit").textContent).toContain("Odd parity check");
  await page.pick("Baud rate", "4800");
  await page.pick("Protocol type", "Samsung");
  await page.type("Decoder address", "1*2");
  await page.tap("Save");
  await page.pass(1000);
  await page.type("Decoder address", "12");
  await page.tap("Save");
  callJSResult(commands.$YUNTAIPARAM);
  await page.pass(1000);
  expect(page.sent).toEqual(["$YUNTAIPARAM", "$YUNTAIPARAM,4*9600*8*1*2*1*1*0,1*4800*8*1*1*3*12*0*x,9*300"]);
});

test.each(["9", "5"])("channel %s, short or missing, isn't saved", async (channel) => {
  const page = await openDevicePage(PTZInfo, { path: `/PTZInfo?channel=${channel}`, commands });
  await page.tap("Save");
  expect([page.sent, page.text().includes("Setup failed")]).toEqual([["$YUNTAIPARAM"], true]);
});

test("what a short record lacks isn't made up, but what the user sets is added", async () => {
  const short = { $YUNTAIPARAM: "$YUNTAIPARAM,1*2400*8*1*0,2*2400*8*1*0*1;" };
  const page = await openDevicePage(PTZInfo, { path: "/PTZInfo?channel=1", commands: short });
  await page.tap("Save");
  await page.pass(1000);
  await page.type("Decoder address", "5");
  await page.tap("Save");
  expect(page.sent.slice(1)).toEqual([
    "$YUNTAIPARAM,1*2400*8*1*0,2*2400*8*1*0*1",
    "$YUNTAIPARAM,1*2400*8*1*0**5,2*2400*8*1*0*1",
  ]);
});
