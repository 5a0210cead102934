// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import { deliver, fakeDecoders, videoEvents } from "../../../test/video/pageVideo.ts";
import type { HostCallbacks } from "../../protocol/host.ts";
import DownloadList from "./DownloadList.vue";
import { timeText } from "./recordings.ts";
import VideoPlayback from "./VideoPlayback.vue";

const host = globalThis as unknown as HostCallbacks;
/**
 * Takes the date with a two-digit year, as "26-03-07" out of "2026-03-07 10:00:50"; span then adds
 * the time of day with hyphens, the form in which the host gets it.
 */
const day = timeText(new Date()).slice(2, 10);
const span = (from: string, to: string) => ({ startTime: `${day}-${from}`, endTime: `${day}-${to}` });
/**
 * The stream type 0 is asked for as 1 when this recording is played, while the 2 of the later one
 * goes out as it is.
 */
const early = { logicalChannel: 1, ...span("08-00-00", "08-10-00"), streamType: 0, fileSize: "1.00MB" };
const late = { logicalChannel: 1, ...span("09-00-00", "09-10-00"), streamType: 2, fileSize: "2.00MB" };
const unfiltered = { alarmFlag: 0, resourceType: 0, storageType: 0 };

/** The page with two recordings in its list. */
async function open() {
  // The decoders have to be replaced before the page opens, and both recordings are listed before
  // a test goes on.
  const played = fakeDecoders();
  const page = await openDevicePage(VideoPlayback, { commands: { $CAMERAMODE: "$CAMERAMODE,0,1#3,2#3,5#3;" } });
  async function click(selector: string, ms = 0) {
    (document.querySelector(selector) as HTMLElement).click();
    await page.pass(ms);
  }
  async function list(...records: object[]) {
    host.callJSResult_VideoList(200, records);
    await page.pass(0);
  }
  await list(early, late);
  return {
    ...page,
    played,
    click,
    list,
    play: (row: number) => click(`[id$=videoItem-${row}]`),
    download: (row: number) => click(`[id$=videoItem-${row}] button`),
    /** The video events since the last call. */
    events: () => videoEvents(page.posted.splice(0)).map(({ eventId, data }) => [eventId, data]),
    buttons: () => [...document.querySelectorAll("[id*=videoItem] button")].map((button) => button.textContent?.trim()),
    async deliver(...packets: string[]) {
      // A method's name is not in scope in its own body, so this calls the imported function,
      // which hands over the time of arrival.
      for (const hex of packets) deliver((cameAt) => host.callJSResult_historyVideoStream(200, hex, 99, cameAt));
      await page.pass(0);
    },
    async report(...[state, text = ""]: [Parameters<HostCallbacks["callJSResult_downloadFile"]>[0], string?]) {
      host.callJSResult_downloadFile(state, text);
      await page.pass(0);
    },
    clock: () => document.querySelector("time")?.textContent,
  };
}

test("a search asks for the picked channel and window, and says when nothing lies in it", async () => {
  const page = await open();
  const { click, events, buttons, list, text } = page;
  await page.pick("Channel", "Channel 5");
  await page.pick("Start Time", "07");
  // Cancelling the picker keeps the end of the day, so the window runs from 07-00-00 to 23-59-59.
  await page.pick("End Time", "09", "Cancel");
  await click("[id$=btn-search]");
  expect(events()).toEqual([[1, { logicalChannel: 5, ...span("07-00-00", "23-59-59"), streamType: 0, ...unfiltered }]]);
  expect(buttons()).toEqual([]);
  // This recording lies within the window but belongs to channel 1, not to the picked 5, so the
  // list stays empty.
  await list(early);
  expect(text()).toContain("No video file");
  expect(document.querySelector("main")?.textContent).toContain("No video file");
  await click("[id$=btn-search]");
  expect(document.querySelector("main")?.textContent).not.toContain("No video file");
  // A search without an answer is given up after 15 s: nothing at 14.9 s, the message at 15.
  await page.pass(14_900);
  expect(text()).not.toContain("Query failed");
  await page.pass(100);
  expect(text()).toContain("Query failed");
});

test("the bar's clock follows the stream; pause and seek close it and open it again at the bar's time", async () => {
  const { play, click, deliver, events, played, pass, clock } = await open();
  await play(0);
  const request = { logicalChannel: 1, streamType: 1, ...unfiltered, status: false, audioEnabled: true };
  expect(events()).toEqual([[4, { ...request, ...span("08-00-00", "08-10-00") }]]);
  // Packets of two digits don't count as pictures, and the clock waits for a second one that does.
  // So the 3 s before "ccdd" are not counted and the 2 s after it are, though all four packets
  // reach the decoder.
  await deliver("aa", "bb", "aabb");
  await pass(3000);
  await deliver("ccdd");
  await pass(2000);
  expect([clock(), played.length]).toEqual(["08:00:02", 4]);

  await click("[id$=btn-pause]");
  // Packets that still arrive after the pause are neither played nor do they move the clock.
  await deliver("aabb", "aabb");
  await pass(3000);
  expect([clock(), played.length]).toEqual(["08:00:02", 4]);
  // Muting while paused is told to the host at once and also goes into the next request, which
  // starts at the bar's 08-00-02.
  await click("[id$=btn-audio]");
  await click("[id$=btn-play]");
  const muted = { ...request, audioEnabled: false };
  expect(events()).toEqual([
    [5, {}],
    [11, { isOpenListen: false }],
    [4, { ...muted, ...span("08-00-02", "08-10-00") }],
  ]);

  const bar = document.querySelector("[id$=btn-progress]") as HTMLElement;
  // The click comes without coordinates, so its x is 0: (0 + 50) / 100 is half of ten minutes,
  // hence 08-05-00. The seek closes the stream at once and opens it again 500 ms later.
  bar.getBoundingClientRect = () => new DOMRect(-50, 0, 100, 48);
  await click("[id$=btn-progress]", 499);
  expect(events()).toEqual([[5, {}]]);
  await pass(1);
  expect(events()).toEqual([[4, { ...muted, ...span("08-05-00", "08-10-00") }]]);

  // The bar still has the other recording's time.
  await play(1);
  await click("[id$=btn-play]");
  expect(events()).toEqual(Array(2).fill([4, { ...muted, streamType: 2, ...span("09-00-00", "09-10-00") }]));

  await click("[id$=btn-progress]");
  // Closing within those 500 ms drops the reopening, so the seek's own 5 stays the one event.
  await click(".close", 1000);
  expect(events().map(([id]) => id)).toEqual([5]);
});

test("a stream that falls silent halts the bar and offers Play; one that has ended doesn't", async () => {
  const { play, click, deliver, events, list, pass, clock } = await open();
  const showsTools = () => document.querySelector<HTMLElement>(".tools")?.style.display !== "none";
  await list(early, { ...late, ...span("09-00-00", "09-00-02") });
  await play(1);
  await deliver("aabb", "aabb");
  // This recording lasts 2 s. Its clock stops at the end, and the tools stay hidden, since there
  // is nothing left to go on with.
  await pass(60_000);
  expect([clock(), showsTools()]).toEqual(["09:00:02", false]);

  await play(0);
  await deliver("aabb", "aabb");
  await pass(500);
  await deliver("aabb");
  // The last packet came at 0.5 s and the stream counts as silent about 5 s later, so the clock
  // has ticked five times. The tools come up for the user to press Play.
  await pass(60_000);
  expect([clock(), showsTools(), document.querySelector(".pane .van-loading")]).toEqual(["08:00:05", true, null]);
  // The stream may also come back by itself. The clock then goes on from 08:00:05 for five more
  // ticks, and Play asks from 08-00-10.
  await deliver("aabb");
  await pass(500);
  await deliver("aabb");
  await pass(60_000);
  events();
  await click("[id$=btn-play]");
  expect(events()).toMatchObject([[4, span("08-00-10", "08-10-00")]]);
});

test("a recording that never comes is given up after 15 s, or when the host knows it; Play asks anew", async () => {
  const { play, click, deliver, events, pass, text } = await open();
  const marked = () => [...document.querySelectorAll("[aria-current=true]")].map(({ id }) => id.slice(-1));
  await play(1);
  // One picture is not enough to call the recording loaded, so the 15 s go on running.
  await deliver("aabb");
  await pass(14_999);
  expect([text().includes("Failed to load video"), marked()]).toEqual([false, ["1"]]);
  events();
  await pass(1);
  expect([text().includes("Failed to load video"), events()]).toEqual([true, [[5, {}]]]);
  expect(document.querySelector(".pane .van-loading")).toBeNull();
  await click("[id$=btn-play]");
  await deliver("aabb", "aabb");
  await pass(4000);
  expect(events()).toMatchObject([[4, span("09-00-00", "09-10-00")]]);
  host.clearPageLoading();
  expect(events()).toEqual([]); // this one has come
  // Pausing and playing makes the page wait for a picture again, so now the same call from the
  // host gives the recording up and closes the stream.
  await click("[id$=btn-pause]");
  await click("[id$=btn-play]");
  events();
  host.clearPageLoading();
  expect(events()).toEqual([[5, {}]]);
  await click(".close");
  expect(marked()).toEqual([]);
});

test("playback and download exclude each other", async () => {
  const { play, download, click, deliver, events, text, buttons } = await open();
  await play(0);
  await deliver("aabb", "aabb");
  events();
  await download(1);
  expect(text()).toContain("Please stop the current playback first");
  // Pausing closes the stream at the host, which is enough to let a download start. Event 4 serves
  // both: status is false for playing and true for downloading.
  await click("[id$=btn-pause]");
  await download(1);
  // The paused picture still stands.
  await click(".close");
  // While the download runs, neither playing nor a second download may post anything; the list of
  // events below proves it for both.
  await play(0);
  await download(0);
  expect(text()).toContain("Operation is not allowed");
  expect(events()).toEqual([
    [5, {}],
    [9, { downloading: true }],
    [4, { ...late, ...unfiltered, status: true }],
  ]);
  expect(buttons()).toEqual(["Download", "0%"]);
});

// Each row gives the reports in their order, the label that results, and whether the download
// still runs and can be cancelled. After a 403 it does, so a 404 that follows puts the label back
// to "Download", where a 404 alone makes it "Incomplete". The text 57 is sent with each report but
// shows only with state 200.
test.each([
  [[402], "Download Completed", false],
  [[404], "Incomplete", false],
  [[403], "Download", true],
  [[403, 404], "Download", false],
  [[403, 200], "57%", true],
  [[405, 402], "Download Completed", false],
] as const)("after the reports %j the row reads %s", async (states, label, runs) => {
  const { download, report, buttons, text } = await open();
  await download(0);
  for (const state of states) await report(state, "57");
  expect([buttons(), text().includes("Cancel Download")]).toEqual([[label, "Download"], runs]);
});

test("a cancelled row stays cancelled, and a second cancel within 1.5 s does nothing", async () => {
  const { download, report, buttons, tap, events } = await open();
  await download(0);
  await tap("Cancel Download");
  // Reports that were under way when the user cancelled must not bring the row back to life.
  for (const state of [200, 402, 406] as const) {
    await report(state, "99");
    expect(buttons()).toEqual(["Cancelled", "Download"]);
  }
  await download(1);
  // The first cancel posted 9 and 7. This one comes too early and adds nothing after the second
  // download's 9 and 4.
  await tap("Cancel Download");
  expect(events().map(([id]) => id)).toEqual([9, 4, 9, 7, 9, 4]);
  // Moves the clock without running timers: the lock compares times, and after 1.5 s the same tap
  // works.
  vi.setSystemTime(Date.now() + 1500);
  await tap("Cancel Download");
  expect(events().map(([id]) => id)).toEqual([9, 7]);
});

test("a download keeps its row through new searches", async () => {
  const { download, report, list, buttons, events, play } = await open();
  await download(1);
  // Same channel and times but another stream type, so this is a different recording and must not
  // show the progress. The download is still under way, which is why playing posts nothing.
  await list({ ...late, streamType: 1 }, early);
  await report(200, "40");
  events();
  await play(0);
  expect([buttons(), events()]).toEqual([["Download", "Download"], []]);
  // The recording now stands in row 0 instead of 1 and gets its 40 % back: progress belongs to the
  // recording, not to the row's number.
  await list(late, early);
  expect(buttons()).toEqual(["40%", "Download"]);
  await report(402);
  expect(buttons()).toEqual(["Download Completed", "Download"]);
});

test("the web view's own way back asks before it ends a download", async () => {
  const { download, pass, click, events, posted } = await open();
  // dispatchEvent returns false when a listener has prevented the default, so the negation reads
  // true while the page holds the user back.
  const holds = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  expect(holds()).toBe(false);
  await download(0);
  expect(holds()).toBe(true);
  events();
  // Going back opens a dialog first. The download is stopped and the stream closed once the user
  // confirms; the waits let the dialog come and go.
  window.dispatchEvent(new Event("popstate"));
  await pass(500);
  await click(".van-dialog__confirm", 500);
  expect(posted).toContainEqual({ code: 10000 });
  expect(events()).toEqual([
    [9, { downloading: false }],
    [5, {}],
  ]);
});

test("the sample download list asks nobody", async () => {
  const { text, posted } = await openDevicePage(DownloadList);
  // Splitting at a row's text gives one part more than there are rows, hence the - 1 for 20 of
  // them.
  expect([text().split("2025-03-07 10:11:11   8.4MB").length - 1, posted]).toEqual([20, []]);
});
