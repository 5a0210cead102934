// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { mounted } from "../../../../test/mounted.ts";
import { loadTexts, t } from "../../texts.ts";
import AppUpdate from "./AppUpdate.vue";

beforeEach(() => {
  // The clock has to be fake before the component is mounted, because the tests steer the pauses
  // between taps with it.
  vi.useFakeTimers();
  return loadTexts("en");
});

test("Three taps within a second show the way to earlier versions, which opening the dialog hides again", async () => {
  const phone = useFakePhone();
  const versionList = [
    { version: "1.2.2", download: "http://a/new" },
    { version: "1.2.1", download: "http://a/old" },
  ];
  const { props, root, tap, texts } = mounted(AppUpdate, {
    openAlert: false,
    versionList,
    latestVerData: versionList[0],
  });
  // Going through `false` first, with a tick after each change, makes every call a fresh opening,
  // even when the dialog is already open.
  const raise = async () => {
    props.openAlert = false;
    await nextTick();
    props.openAlert = true;
    await nextTick();
  };
  const isShown = () => root.textContent?.includes(t("update.verList"));
  const tapThrice = async (pause: number) => {
    // With a pause of 700 ms the third tap comes 1400 ms after the first, which is too slow; with
    // 300 ms it comes after 600 ms.
    for (let count = 0; count < 3; count++) {
      await tap(".version");
      vi.advanceTimersByTime(pause);
    }
  };

  await raise();
  expect(texts(".version")).toEqual([`${t("update.title1")}V1.2.2`]);
  await tap("footer .van-button--primary");
  await tapThrice(700);
  expect(isShown()).toBe(false);
  // This gap keeps the slow taps from being counted with the quick ones that follow.
  vi.advanceTimersByTime(2000);
  await tapThrice(300);
  expect(isShown()).toBe(true);

  await tap("p .van-button");
  await tap("li:last-child .van-button");
  // Calls are collected from the start of the test, so the earlier tap on the footer button is
  // covered here too.
  expect(phone.zanthe.callsOf("openUrlInBrower")).toEqual([{ url: "http://a/new" }, { url: "http://a/old" }]);
  await raise();
  expect(isShown()).toBe(false);
});
