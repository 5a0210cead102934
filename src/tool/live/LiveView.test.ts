// @vitest-environment happy-dom
import { showDialog } from "vant";
import { beforeEach, expect, test, vi } from "vitest";
import { h, ref } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { deliverLive, fakeDecoders, videoEvents } from "../../../test/video/pageVideo.ts";
import type { Commands } from "../../sample/recorder/vehicle.ts";
import { callJSResult } from "../host/answers.ts";
import { useRemote } from "../host/postAN.ts";
import GroupedLiveView from "./GroupedLiveView.vue";
import LiveView from "./LiveView.vue";

/**
 * Right after the first open a `DELTA` is played at once. After a page turn, a change of the
 * stream type or a pause, it is dropped until a `KEY` has come for that window.
 */
const KEY = "0000000165aa";
const DELTA = "0000000141aa";
/**
 * The outer list holds the calls, the inner one the arguments of a call. Comparing with it thus
 * also proves that the dialog came only once.
 */
const FAILED = [[{ message: "Real-time preview failed to open, please check the device connection" }]];

vi.mock("vant", async (original) => ({ ...(await original()), showDialog: vi.fn() }));
const alerts = () => vi.mocked(showDialog).mock.calls;
// `mockClear` returns the mock itself, and Vitest runs a function that `beforeEach` returns as a
// cleanup. `void` prevents this extra call of `showDialog`.
beforeEach(() => void vi.mocked(showDialog).mockClear());

/** A second after the page's start. */
async function open(commands: Commands = {}, view: object = LiveView) {
  const played = fakeDecoders();
  Object.assign(window, { innerWidth: 390, innerHeight: 844 });
  const page = await openDevicePage(view, { commands, start: { launchVersion: "0" } });
  const cells = () => [...document.querySelectorAll<HTMLElement>(".item, .tile")];
  // The default pause is long enough that the next tap on the same cell doesn't make a double tap.
  // Tests that want one pass a shorter pause, such as 400.
  async function click(target: Element | null | undefined, pause = 600) {
    // The callers look up their targets with `?.`, so without this error a missing button would
    // pass as a tap that did nothing.
    if (!target) throw new Error("Nothing to tap");
    (target as HTMLElement).click();
    await page.pass(pause);
  }
  return {
    ...page,
    played,
    cells,
    click,
    /** The channels that can be seen. */
    shown: () =>
      cells().flatMap((cell) =>
        cell.style.display === "none" ? [] : Number(cell.querySelector("canvas")?.id.slice(12)),
      ),
    /** The video events since the last call, in short. */
    events: () =>
      videoEvents(page.posted.splice(0)).map(({ eventId, data }) => {
        if (eventId === 2) return `open ${data.playArr.map(({ ch }) => ch)}`;
        // What is neither 2 nor 8 reads as "close". A sound event without a channel would end in a
        // space, which `trim` removes: "sound off".
        return eventId === 8 ? `sound ${data.isOpenListen ? "on" : "off"} ${data.ch ?? ""}`.trim() : "close";
      }),
    async press(index: number, label: string, pause?: number) {
      // A touch brings up the buttons of the window for a while. The button is therefore looked up
      // only after both pointer events.
      cells()[index]?.dispatchEvent(new Event("pointerdown"));
      await page.pass(0);
      cells()[index]?.dispatchEvent(new Event("pointerup"));
      await click(cells()[index]?.querySelector(`[aria-label="${label}"]`), pause);
    },
    turn: (way: "prev" | "next", pause: number) => click(document.querySelector(`[id$=btn-${way}Page]`), pause),
  };
}

/**
 * Nine channels, four to a page: 1 to 4, 5 to 8, and 9 alone on the third.
 */
const nine = { $CAMERAMODE: "$CAMERAMODE,9,1#3;" };
/**
 * The turn is set on the body, which outlives the page. Tests therefore check after `close` too
 * that it is gone.
 */
const isTurned = () => document.body.style.transform.includes("90deg");

test("opens the sub streams once, shows what records and what is active, and fails a silent window", async () => {
  const page = await open({
    $DISKSTATUS: "$DISKSTATUS,SD1*10;",
    $IOINFO: "$IOINFO,4,1~1~0~0~Door,2~1~0~0~Brake,3~1~0~0~Lift;",
  });
  await page.pass(599);
  expect(videoEvents(page.posted)).toEqual([]);
  await page.pass(1);
  expect(structuredClone(videoEvents(page.posted))).toMatchObject([
    { data: { playArr: [1, 2, 3, 4].map((ch) => ({ ch, streamType: 1 })) } },
  ]);
  // The same number of channels again must not reopen anything: the events below still hold a
  // single open.
  callJSResult("$CAMERAMODE,4;");
  // 5 is binary 101, so the first and the third input are active: Door and Lift, but not Brake.
  callJSResult("$IOSTATE,5;");
  await page.pass(1);
  for (const ch of [1, 2, 3]) deliverLive(ch, DELTA);
  // This frame does reach the decoder, as slot 3 among the played ones shows, but it doesn't count
  // as a picture. Its window fails like one that got nothing.
  deliverLive(4, "000");
  await page.pass(9999);
  expect(page.events()).toEqual(["open 1,2,3,4"]);
  expect(page.played.map(([slot]) => slot)).toEqual([0, 1, 2, 3]);
  expect(page.cells().map(({ textContent }) => textContent)).toEqual(["", "", "", "Failed to load video"]);
  expect(document.querySelectorAll(".recording")).toHaveLength(4);
  expect(document.querySelector(".inputs")?.textContent).toBe("DoorLift");

  deliverLive(4, DELTA);
  await page.pass(0);
  expect(page.text()).not.toContain("Failed to load video");
});

test("a stream that ends after its first pictures fails its window, but not a paused one, until it is back", async () => {
  const page = await open();
  const failed = () => page.cells().map(({ textContent }) => textContent === "Failed to load video");
  await page.pass(600);
  for (const ch of [1, 2, 3, 4]) deliverLive(ch, KEY);
  await page.press(0, "Pause");
  // Counted from the `KEY` frames, this ends at 5000 ms, as `press` has already taken 600. Channel
  // 2 gets its next picture now, so at 10000 ms only channels 3 and 4 have been without one for
  // ten seconds.
  await page.pass(4400);
  deliverLive(2, DELTA);
  // Sound alone shows no picture, whatever its format.
  deliverLive(3, DELTA, 19);
  await page.pass(5000);
  expect(failed()).toEqual([false, false, true, true]);
  deliverLive(4, DELTA);
  await page.press(0, "Resume");
  // Channel 4 got a picture and channel 1 was resumed at 10000 ms. `press` took 600 and this takes
  // 9399, which makes 19999: both have one millisecond left. Channel 2 has failed since 15000.
  await page.pass(9399);
  expect(failed()).toEqual([false, true, true, false]);
  await page.pass(1);
  expect(failed()).toEqual([true, true, true, true]);
});

test("a page turn closes, drops late frames, and opens 800 ms later with a start point", async () => {
  const page = await open(nine);
  await page.pass(600);
  page.events();
  await page.turn("next", 100);
  // This second turn comes 100 ms after the first, while the reopen is pending, and changes
  // nothing: the page stays at 5 to 8 and the open is still due 800 ms after the first turn.
  await page.turn("next", 699);
  deliverLive(1, KEY);
  expect([page.events(), page.shown()]).toEqual([["close"], [5, 6, 7, 8]]);
  await page.pass(1);
  expect(page.events()).toEqual(["open 5,6,7,8"]);
  // The first `DELTA` has no start point before it and is dropped. Channel 6 is the second window
  // of this page, hence slot 1.
  for (const hex of [DELTA, KEY, DELTA]) deliverLive(6, hex);
  expect(page.played).toEqual([KEY, DELTA].map((hex) => [1, hex, 98]));

  await page.pass(100);
  await page.turn("next", 900);
  // The third page is the last, so this turn neither closes nor opens anything.
  await page.turn("next", 900);
  expect(page.events()).toEqual(["close", "open 9"]);
  expect(page.text()).toContain("3 / 3");
});

test("more channels during the first wait, and a page turn during that reopen, give one open", async () => {
  const page = await open();
  await page.pass(400);
  callJSResult("$GETCHNNUM,4,ipc;");
  await page.pass(400);
  // The new channel count came at 400 ms and put the open off to 1200. The turn at 800 closes
  // again and puts it off to 1600, so at 1599 there are two closes and no open yet.
  await page.turn("next", 799);
  expect(page.events()).toEqual(["close", "close"]);
  await page.pass(5000);
  expect(page.events()).toEqual(["open 5"]);
});

test.each([
  ["no channel", "$CAMERAMODE,0;", 200],
  ["no reply", { query: () => null }, 15_000],
])("%s: the page says so", async (_, $CAMERAMODE, ms) => {
  const page = await open({ $CAMERAMODE });
  await page.pass(ms);
  expect(alerts()).toEqual(FAILED);
  expect(page.sent).not.toContain("$DISKSTATUS");
});

test("the cameras come although the recorder leaves the first question out", async () => {
  const page = await open({ $CAMERAMODE: { query: () => null } });
  // From now on the recorder answers, so the cameras can only come from a question that the page
  // repeats by itself.
  page.vehicle.change("$CAMERAMODE", "$CAMERAMODE,2;");
  await page.pass(6000);
  expect([page.shown(), alerts()]).toEqual([[1, 2], []]);
});

test.each([
  ["before the open", {}],
  ["while the watchdog runs", { $CAMERAMODE: { query: () => null } }],
])("nothing follows a page that was left %s", async (_, commands) => {
  const page = await open(commands);
  await page.pass(300);
  page.close();
  await page.pass(30_000);
  // Leaving ends the repeated questions too: half a minute later `$IOSTATE,0` is still the last
  // command sent.
  expect([page.events(), page.sent.at(-1), alerts()]).toEqual([[], "$IOSTATE,0", []]);
});

test("sound: one channel at a time, and a request that waits ends with switching off, pausing and paging", async () => {
  const page = await open(nine);
  await page.pass(600);
  for (const ch of [1, 2, 3, 4]) deliverLive(ch, KEY);
  page.events();
  await page.press(0, "Listen");
  await page.press(1, "Listen", 1000);
  expect(page.events()).toEqual(["sound on 1", "sound off", "sound on 2"]);
  await page.press(1, "Pause");
  await page.press(1, "Resume");
  expect(page.events()).toEqual(["sound off 2", "sound on 2"]);

  // Channel 2 still sounds, so this request has to wait longer than the 600 ms of a tap. The
  // second tap on the same button withdraws it, and the 2000 ms after it would show a late "sound
  // on".
  await page.press(2, "Listen");
  await page.press(2, "Listen", 2000);
  await page.press(3, "Listen");
  await page.press(3, "Pause", 2000);
  await page.press(0, "Listen");
  await page.turn("next", 2000);
  expect(page.events().filter((event) => event.startsWith("sound on"))).toEqual([]);
  // No time passes after this tap: the first Listen on the new page goes out at once.
  await page.press(0, "Listen", 0);
  expect(page.events()).toEqual(["sound on 5"]);
});

test("a change of the stream type reopens the windows with it", async () => {
  const view = ref<InstanceType<typeof LiveView>>();
  const page = await open({}, { render: () => h(LiveView, { ref: view }) });
  await page.pass(600);
  page.events();
  // The windows already run with type 1, and the second 0 repeats the first. Only one of the three
  // calls changes the type, hence the single close.
  for (const type of [1, 0, 0]) view.value?.switchStreamType(type);
  await page.pass(799);
  expect(page.events()).toEqual(["close"]);
  await page.pass(1);
  expect(videoEvents(page.posted)).toMatchObject([{ data: { playArr: Array(4).fill({ streamType: 0 }) } }]);
  for (const hex of [DELTA, KEY]) deliverLive(1, hex);
  expect(page.played).toEqual([[0, KEY, 98]]);
});

test("a paused window drops its frames and goes on at a start point", async () => {
  const page = await open();
  await page.pass(600);
  await page.press(0, "Pause");
  // A start point that comes during the pause is lost. After Resume the window needs a new one, so
  // the `DELTA` below is dropped as well.
  deliverLive(1, KEY);
  // The buttons have gone by then, but for the sign that the picture stands.
  await page.pass(4000);
  expect([...document.querySelectorAll(".item button")].map((button) => button.getAttribute("aria-label"))).toEqual([
    "Resume",
  ]);
  await page.press(0, "Resume");
  for (const hex of [DELTA, KEY]) deliverLive(1, hex);
  expect(page.played).toEqual([[0, KEY, 98]]);
});

test("enlarging and turning; a reopen and leaving undo both", async () => {
  const page = await open();
  await page.pass(600);
  const cell = page.cells()[2];
  await page.click(cell, 600);
  await page.click(cell, 100);
  // A quick tap elsewhere makes no double tap.
  cell?.dispatchEvent(new MouseEvent("click", { clientX: 31 }));
  await page.pass(600);
  // The next tap follows after 400 ms and makes the double tap. Until then all four windows stay
  // in sight.
  await page.click(cell, 400);
  expect(page.shown()).toEqual([1, 2, 3, 4]);
  await page.click(cell);
  expect([page.shown(), isTurned()]).toEqual([[3], false]);
  await page.press(2, "Full screen");
  expect([page.shown(), isTurned()]).toEqual([[3], true]);
  await page.press(2, "Full screen");
  expect([page.shown(), isTurned()]).toEqual([[3], false]);

  await page.press(2, "Full screen");
  callJSResult("$GETCHNNUM,5;");
  await page.pass(1000);
  expect([page.shown(), isTurned()]).toEqual([[1, 2, 3, 4], false]);

  // Out of the grid, Full screen enlarges the window and turns it in one step. Above, the window
  // was already enlarged, so turning back left it so.
  await page.press(1, "Full screen");
  expect([page.shown(), isTurned()]).toEqual([[2], true]);
  page.close();
  expect([page.events().at(-1), isTurned()]).toEqual(["close", false]);
});

test("the grouped view: tabs, swipes, enlarging and turning", async () => {
  const page = await open({ $CAMERAMODE: "$CAMERAMODE,0,1#1,2#1,3#1,4#1,5#1;" }, GroupedLiveView);
  async function swipe(clientX: number, clientY: number) {
    const grid = document.querySelector(".grid");
    grid?.dispatchEvent(new MouseEvent("pointerdown"));
    grid?.dispatchEvent(new MouseEvent("pointerup", { clientX, clientY }));
    await page.pass(0);
    return page.shown();
  }
  await page.pass(100);
  await page.tap("Video [1-4]");
  await page.pass(1000);
  await page.tap("Video [5-8]");
  await page.pass(9000);
  // Changing the tab closes the old group and opens the new one as a whole, 5 to 8, although the
  // recorder lists only five channels.
  expect(page.events()).toEqual(["open 1,2,3,4", "close", "close", "open 5,6,7,8"]);
  deliverLive(6, KEY);
  deliverLive(1, KEY);
  expect(page.played).toEqual([[1, KEY, 98]]);
  const waiting = () => page.cells().flatMap((cell, index) => (cell.querySelector(".van-loading") ? index + 1 : []));
  await page.pass(0);
  expect(waiting()).toEqual([5, 7, 8]);
  await page.pass(10_000);
  // Channel 6 got a single frame. Ten seconds without another bring its loading sign back.
  expect(waiting()).toEqual([5, 6, 7, 8]);

  // A swipe counts from 51 pixels: 50 leaves the group as it is. To the left nothing follows the
  // last group, and to the right the first one comes back.
  expect([await swipe(50, 0), await swipe(-51, 0), await swipe(51, 0)].map(([first]) => first)).toEqual([5, 5, 1]);
  await page.click(page.cells()[1], 299);
  await page.click(page.cells()[1]);
  // With one window enlarged, a swipe goes to the next channel instead of the next group, here
  // from 2 to 3. An upright swipe does nothing as long as the page isn't turned.
  expect([await swipe(-51, 0), await swipe(0, 51)]).toEqual([[3], [3]]);
  await page.click(document.querySelector("[id$=screenFlip-3]"));
  // On the turned page the axes change places: the sideways swipe does nothing and the upright one
  // leads on to 4. There the group ends, so the last swipe stays.
  expect([await swipe(-51, 0), await swipe(0, -51), await swipe(0, -51), isTurned()]).toEqual([[3], [4], [4], true]);
  // Swiping, enlarging and turning only change what is in sight; up to here they have closed and
  // opened no stream.
  expect(page.events()).toEqual([]);
  page.close();
  expect(isTurned()).toBe(false);
});

test("the grouped view without a channel says so", async () => {
  const page = await open({ $CAMERAMODE: "$CAMERAMODE,0;" }, GroupedLiveView);
  await page.pass(1000);
  expect([alerts(), page.events()]).toEqual([FAILED, []]);
});

test("a lost command socket is told after six seconds", async () => {
  const getWsConnected = vi.fn(() => true);
  useRemote({ getCmd() {}, setCmd() {}, setOtherCmd() {}, getWsConnected, onLogin: () => undefined });
  const page = await open();
  // The socket is connected while the page opens and breaks off only now, so the time counts from
  // a working connection.
  getWsConnected.mockReturnValue(false);
  await page.pass(6999);
  expect(page.text()).not.toContain("hotspot disconnected");
  await page.pass(1);
  expect(page.text()).toContain("hotspot disconnected");
});
