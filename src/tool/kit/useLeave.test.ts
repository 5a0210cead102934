// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { defineComponent, h } from "vue";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import { callJSResult_Status } from "../host/answers.ts";
import { expectResult } from "../host/saves.ts";
import DevicePage from "./DevicePage.vue";
import { type DeviceTalk, useDevicePage } from "./useDevicePage.ts";

/** A page whose Save is under way for three seconds, and its return control. */
async function saving(saved = () => {}) {
  let talk: DeviceTalk | undefined;
  const Page = defineComponent(() => {
    talk = useDevicePage({ save: () => ["$A,1", "$B,1"], saved });
    return () => h(DevicePage, { page: talk });
  });
  const page = await openDevicePage(Page, { delay: 3000 });
  for (const name of ["$A", "$B"]) page.vehicle.change(name, { ...silent, set: () => true });
  talk?.submit();
  return {
    ...page,
    change: (settings: string[]) => talk?.change(settings),
    async back() {
      document.querySelector<HTMLElement>("#tab-return .van-nav-bar__left")?.click();
      await page.pass(0);
    },
    hasLeft: () => page.posted.some(({ code }) => code === 10000),
    toast: () => document.querySelector(".van-toast:not([style*=none])")?.textContent,
  };
}

test("who leaves sees how his Save ended, also that of a Save that it led to; a second tap leaves at once", async () => {
  const page = await saving(() => page.change(["$A,2"]));
  await page.back();
  // The Save ends at about 3000 ms, and `saved` then sends `$A,2`, which takes as long again, to
  // about 6000. Only then do the 1200 ms begin in which the result stays in sight, so the page
  // leaves at about 7200: not yet at 5500, but by 7500.
  await page.pass(5500);
  expect(page.hasLeft()).toBe(false);
  await page.pass(2000);
  expect([page.toast(), page.hasLeft()]).toEqual(["Setup succeeded", true]);
  page.close();

  const other = await saving();
  await other.back();
  expect(other.hasLeft()).toBe(false);
  // The first tap has set `isWaiting`, so this one skips `whenTold` and goes at once, although the
  // Save still runs.
  await other.back();
  expect(other.hasLeft()).toBe(true);
});

test("after a failure the page stays, and the next tap leaves without waiting for what is left", async () => {
  const page = await saving();
  await page.back();
  callJSResult_Status("Fail");
  await page.pass(0);
  expect(page.toast()).toBe("Setup failed");
  // The failure has reset `isWaiting`, so this tap asks `whenTold` anew instead of counting as a
  // second one.
  await page.back();
  expect(page.hasLeft()).toBe(true);
  await page.pass(0);
  expect(page.toast()).toBe("Setup failed");
});

test("a setting that nobody needs to hear of holds nobody back", async () => {
  const page = await saving();
  await page.pass(5000);
  // By now the Save of three seconds is over, so what is expected here is the only result still
  // open, and no page listens for it.
  expectResult();
  await page.back();
  expect(page.hasLeft()).toBe(true);
});
