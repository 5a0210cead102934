// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { h, reactive } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import PlayTools from "./PlayTools.vue";

/** A bar over 100 seconds from ten o'clock, whose clock runs. */
async function open(given: { fullScreenStatus?: boolean; endTime?: Date } = {}) {
  const props = reactive({});
  const seeks: string[] = [];
  const { pass } = await openDevicePage(() => h(PlayTools, { ...props, onQuickPlay: (time) => seeks.push(time) }));
  const startTime = new Date(2026, 2, 7, 10);
  // The times come after mounting, so the bar has to react to the change. From 10:00:00 to
  // 10:01:40 is 100 s, which makes one second one percent.
  Object.assign(props, { startTime, endTime: new Date(2026, 2, 7, 10, 1, 40), openProgress: true, ...given });
  await pass(0);
  const bar = document.querySelector("[id$=btn-progress]") as HTMLElement;
  bar.getBoundingClientRect = () => new DOMRect(10, 20, 200, 400);
  return {
    pass,
    props,
    seeks,
    point: (type: string, clientX = 0, clientY = 0) => bar.dispatchEvent(new MouseEvent(type, { clientX, clientY })),
    shown: () => [bar.textContent?.trim(), bar.querySelector<HTMLElement>(".filled")?.style.width],
  };
}

test("the clock stands while the bar is held, stops at the end, and starts over from there", async () => {
  const { pass, props, point, shown, seeks } = await open();
  await pass(2000);
  expect(shown()).toEqual(["10:00:02", "2%"]);
  // The bar starts at 10 and is 200 wide, so 110 is (110 - 10) / 200 = 50 %, or 50 s. Holding it
  // shows that time but reports no seek.
  point("pointerdown", 30);
  point("pointermove", 110);
  await pass(5000);
  expect([shown(), seeks]).toEqual([["10:00:50", "50%"], []]);
  point("pointerup");
  // A touch screen may send this after pointerup; one release must give one seek.
  point("touchend");
  expect(seeks).toEqual(["2026-03-07 10:00:50"]);

  await pass(60_000);
  expect(shown()).toEqual(["10:01:40", "100%"]);
  expect(document.querySelector("[id$=btn-play]")).not.toBeNull();
  // Reopening a bar that has reached its end puts it back to the start.
  for (const openProgress of [false, true]) {
    Object.assign(props, { openProgress });
    await pass(0);
  }
  expect(shown()).toEqual(["10:00:00", "0%"]);
});

test("one button plays and pauses, as a tap on a button that has just come would count as a slip", async () => {
  const { pass } = await open();
  const button = document.querySelector("[id$=btn-pause]") as HTMLElement;
  button.click();
  await pass(0);
  expect([button.isConnected, button.id]).toEqual([true, "src-components-video-PlayTools-btn-play"]);
});

test("on a turned page the bar runs down the screen", async () => {
  // Turned, the height of 400 from 20 counts: (120 - 20) / 400 = 25 %, or 25 s. 999 lies below the
  // bar and is held to its end.
  const { point, seeks } = await open({ fullScreenStatus: true });
  point("click", 200, 120);
  point("click", 200, 999);
  expect(seeks).toEqual(["2026-03-07 10:00:25", "2026-03-07 10:01:40"]);
});

// Start and end are equal, so a plain share would be 0 / 0; the bar must read 100 % instead.
test("a recording without length ends with the first tick", async () => {
  const { pass, shown } = await open({ endTime: new Date(2026, 2, 7, 10) });
  await pass(1000);
  expect(shown()).toEqual(["10:00:00", "100%"]);
});
