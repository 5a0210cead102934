// @vitest-environment happy-dom
// @vitest-environment-options { "url": "http://localhost/tool.html?la=en" }
import { expect, test, vi } from "vitest";
import { defineComponent, h } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import DialUp from "../connection/DialUp.vue";
import WifiHotspot from "../connection/wifi/WifiHotspot.vue";
import { router } from "../router.ts";
import CarInfo from "../vehicle/CarInfo.vue";
import DevicePage from "./DevicePage.vue";
import { guideSteps, useEntry } from "./guide.ts";
import { useDevicePage } from "./useDevicePage.ts";

/**
 * A page whose one query is the command of its entry, so what it sends shows which entry
 * `useEntry` has picked.
 */
const Step = defineComponent(() => {
  const entry = useEntry();
  const page = useDevicePage({ queries: () => [[entry.command, 0]] });
  return () => h(DevicePage, { title: "Step", page });
});

const installation = { param: "CarInfo@$BUS@0@2@carinfo@8@node@10001@remote" };
/**
 * The first argument of each call so far. `router.push` must be spied on before, as without a spy
 * it has no `mock` to read.
 */
const pushed = () => vi.mocked(router.push).mock.calls.map(([to]) => to);
const step = (name: string, number: number) => ({ path: `/${name}`, query: { guide: "true", step: number } });

// The guide has eight steps here. Step 5 is Alarm, whose command is $BUS, and step 6 is ADAS:
// `moveTime(6, 5)` gives 3000 ms, since 6 is the length less 2 and the move goes forward.
test("each step carries its own number and command, and the step into ADAS takes longer", async () => {
  const page = await openDevicePage(Step, { path: "/Alarm?guide=true&step=5" });
  expect(page.sent).toEqual(["$BUS"]);
  vi.spyOn(router, "push");
  await page.tap("next step");
  await page.pass(2900);
  expect(pushed()).toEqual([]);
  await page.pass(100);
  expect(pushed()).toEqual([step("ADAS", 6)]);
  // The mounted page goes on counting from the step 5 that it read in its set-up, so the way back
  // leads to 4. A move backwards takes 1000 ms.
  await page.tap("Previous step");
  await page.pass(1000);
  expect(pushed().at(-1)).toEqual(step("CameraSettings", 4));
});

test("Back in the pause before the next step gives that up, also where it only asks", async () => {
  const page = await openDevicePage(Step, { path: "/CarInfo?guide=true&step=0" });
  // With `push` mocked the route stays at step 0, so the second tap asks for step 1 again.
  vi.spyOn(router, "push").mockResolvedValue();
  await page.tap("next step");
  await page.pass(2000);
  await page.tap("next step");
  // The first move has set `hasMoved`, so Back on step 0 asks. The second move is still in its
  // pause, and the 3000 ms that follow are longer than the 1000 it needs: a push that wasn't given
  // up would show.
  document.querySelector<HTMLElement>("#tab-return .van-nav-bar__left")?.click();
  await page.pass(3000);
  expect(page.text()).toContain("End wizard");
  expect(pushed()).toEqual([step("3G4G", 1)]);
  await page.tap("Cancel");
});

test("a step asks before it drops what was typed and not saved", async () => {
  const page = await openDevicePage(DialUp, { path: "/3G4G?guide=true&step=1" });
  vi.spyOn(router, "push").mockResolvedValue();
  // A dialog that was closed can stay in the document with `display: none`, so the selector passes
  // over it.
  const question = () => document.querySelector(".van-dialog:not([style*=none]) .van-dialog__message")?.textContent;
  async function leave(control: string) {
    document.querySelector<HTMLElement>(control)?.click();
    await page.pass(500);
    const asked = question();
    if (asked) await page.tap("Cancel");
    await page.pass(3000);
    return asked;
  }
  const ways = ["#nextBtn", "#backBtn", "#tab-return .van-nav-bar__left"];
  await page.type("MTU", "1400");
  for (const way of ways) expect(await leave(way)).toMatch(/haven't been saved/);
  expect(pushed()).toEqual([]);

  await page.tap("Save");
  await page.pass(1000);
  for (const way of ways) expect(await leave(way)).toBeUndefined();
  // The mocked `push` leaves the page at step 1, so each way counts from there: 1 + 1 is 2, and
  // both ways back give 0.
  expect(pushed()).toEqual([step("WifiSettings", 2), step("CarInfo", 0), step("CarInfo", 0)]);
});

test.each([
  ["the first step", CarInfo, "/CarInfo", "License plate number"],
  ["an editor behind a step", WifiHotspot, "/WifiAp", "ESSID"],
])("%s asks too", async (_, component, path, label) => {
  const page = await openDevicePage(component, { path, start: installation });
  const back = vi.spyOn(router, "back").mockReturnValue();
  await page.type(label, "Yard 7");
  document.querySelector<HTMLElement>("#tab-return .van-nav-bar__left")?.click();
  await page.pass(500);
  expect(page.text()).toContain("haven't been saved");
  await page.tap("Cancel");
  expect([back.mock.calls, page.posted.filter(({ code }) => code === 10000)]).toEqual([[], []]);
});

test("the guide starts with the vehicle information of the installation entry, and ends with its last step", async () => {
  let page = await openDevicePage(Step, {
    path: "/CarInfo",
    start: installation,
  });
  vi.spyOn(router, "push");
  // The entry names CarInfo and has 10001 in field 7, so its page is step 0 without any guide
  // query, and there is no step before it.
  await page.tap("Previous step");
  await page.pass(1000);
  expect(pushed()).toEqual([]);
  page.close();

  page = await openDevicePage(Step, { path: "/DSM1?guide=true&step=7" });
  expect(page.text()).toContain("Exit wizard");
  expect(page.text()).not.toContain("next step");
});

test("the guide's first step can be saved", async () => {
  const page = await openDevicePage(CarInfo, {
    start: installation,
    path: "/CarInfo",
  });
  expect(document.querySelector<HTMLButtonElement>("#confrimBtn")?.disabled).toBe(false);
  await page.tap("Save");
  expect(page.sent.at(-1)).toMatch(/^\$BUS,/);
});

test("an entry outside the guide shows Query and Save", async () => {
  const page = await openDevicePage(Step, {
    path: "/ADAS",
    start: { param: "adas@$ADASCALIBRATION@0@5@ADAS@8@node@10001@remote" },
  });
  expect(page.text()).toContain("Query");
  // On a platform `toSpliced(1, 2)` takes out 3G4G and WifiSettings, which leaves six of eight.
  expect(guideSteps(true).map((row) => row.split("@")[0])).toEqual([
    "CarInfo",
    "PlatformSettings",
    "CameraSettings",
    "Alarm",
    "ADAS",
    "DSM1",
  ]);
});

test("a page that a step opens is not the first step, and Back returns to that step", async () => {
  const page = await openDevicePage(Step, { path: "/ADASCanvas", start: installation });
  const back = vi.spyOn(router, "back");
  // The installation entry is under way, but the path isn't its own, so `step` is undefined while
  // `guideIndex` is set.
  expect(page.text()).not.toContain("next step");
  document.querySelector<HTMLElement>("#tab-return .van-nav-bar__left")?.click();
  await page.pass(0);
  expect(back).toHaveBeenCalledOnce();
});
