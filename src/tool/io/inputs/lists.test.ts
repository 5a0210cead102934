// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { type Component, h } from "vue";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import { GUIDEARRAY } from "../../kit/guide.ts";
import { router } from "../../router.ts";
import { useCarStore } from "../../stores.ts";
import Alarm from "./Alarm.vue";
import MX740Alarm from "./MX740Alarm.vue";

/**
 * The store is filled in the wrapper's setup, which runs before that of the page inside it. The
 * page therefore finds the host's values from its first line on.
 */
const onHost = (page: Component, launchVersion: string, appType = "1"): Component => ({
  setup() {
    useCarStore().$patch({ launchVersion, appType });
    return () => h(page);
  },
});
const banner = () => [...document.querySelectorAll(".banner li")].map(({ textContent }) => textContent);

test("the banner follows the reports, which end with the page", async () => {
  const page = await openDevicePage(onHost(Alarm, "0"));
  // Reports are switched on before the records are asked for, and the banner stays empty until a
  // state comes in.
  expect([page.sent.slice(0, 2), banner()]).toEqual([["$IOSTATE,1", "$IOINFO"], []]);
  callJSResult("$IOSTATE,5;");
  await page.pass(300);
  // State 5 is 4 + 1, so the first and the third input are active.
  expect(banner()).toEqual(["Brake", "Turn right"]);
  const card = document.getElementById("src-views-Alarm-btn-alarmItem-6");
  expect(card?.textContent).toMatch(/IN7.*Body raised.*3 S.*Emergency alarm.*Continuous shooting.*5 S/s);
  card?.click();
  await expect.poll(() => router.currentRoute.value).toMatchObject({ path: "/AlarmInfo", query: { index: "6" } });
  page.close();
  await page.pass(10_000);
  // The wait shows that nothing is sent after the reports have been switched off.
  expect(page.sent.at(-1)).toBe("$IOSTATE,0");
});

test("the unit is polled through the platform, and the recorder's own state isn't its", async () => {
  const page = await openDevicePage(onHost(MX740Alarm, "0", "3"), { firstWait: 2000 });
  // Drops what the opening has sent, so that one round of polling remains to compare.
  page.sent.length = 0;
  // Were this taken for the unit's state, the banner would show its third input.
  callJSResult("$IOSTATE,4;");
  await page.pass(4500);
  expect([page.sent, banner()]).toEqual([["$MX740IOSTATE,1", "$MX740IOINFO", "$SWITCHCHN"], ["Side door"]]);
});

test("iOS gets neither reports nor the live view", async () => {
  const page = await openDevicePage(onHost(Alarm, "1"));
  expect(document.getElementById("src-views-Alarm-btn-openVideo")).toBeNull();
  page.close();
  await page.pass(1000);
  expect(page.sent).toEqual(["$IOINFO", "$SWITCHCHN"]);
});

test("the guided setup's next step ends the reports at once", async () => {
  // Looked up by name, so the test holds when steps are added before it.
  const step = GUIDEARRAY.findIndex((entry) => entry.startsWith("Alarm@"));
  const page = await openDevicePage(onHost(Alarm, "0"), { path: `/Alarm?guide=true&step=${step}`, firstWait: 2000 });
  await page.tap("next step");
  await page.pass(100);
  expect(page.sent.at(-1)).toBe("$IOSTATE,0");
});
