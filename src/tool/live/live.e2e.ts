/*
 * Drives the product in a real browser against the sample recorder. Each test logs in through
 * `start` and opens a tool, which runs in a frame of the page. Results are read from outside the
 * tool's own state: pixels and sizes of the canvases, files in the folder, and the streams and
 * requests that the recorder has seen. Since pictures and streams change with a delay, most checks
 * poll.
 */
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import type { BrowserContextOptions, Frame, Page } from "playwright-core";
import { expect, test } from "vitest";
import { logInToRecorder, openEntry, openPage, pressBack, startProduct } from "../../../test/browser.ts";
import { pictureOf, pixel, showsRoad } from "../../../test/video/pixels.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import { decode9201 } from "../../protocol/recorder/transfer.ts";
import { DOWNLOAD_SPEED } from "../../sample/recorder/recorder.ts";

/**
 * The camera reply is changed before the login, so that the page never sees another total. The
 * total alone decides the number of channels, as the one listed camera is number 1.
 */
async function start(cameras: number, options?: BrowserContextOptions) {
  const { url, files, recorder } = await startProduct();
  recorder.vehicle.change("$CAMERAMODE", `$CAMERAMODE,${cameras},1#3:1*2*3*8;`);
  const page = await openPage(url, options);
  await logInToRecorder(page);
  const folder = join(files, "MDVR", "video");
  return {
    page,
    recorder,
    folder,
    saved: () => readdirSync(folder),
    openLiveView: () => openEntry(page, "Live view", "home"),
    // Sorts a copy by number, so that tests can compare whole lists whatever order the streams
    // were opened in.
    streaming: () => [...recorder.streaming].sort((a, b) => a - b),
  };
}

const canvas = (ch: number) => `#canvasVideo_${ch}`;

/**
 * `index` counts from 0 but `canvas` counts channels from 1: on the first page, index 0 is channel
 * 1.
 */
async function press(tool: Frame, index: number, name: string) {
  const cell = tool.locator(`[id$=videoChannel_${index}]`);
  // Presses in quick succession would be a double tap.
  await tool.waitForTimeout(500);
  await cell.dispatchEvent("pointermove");
  await cell.getByRole("button", { name }).click();
}

async function back(tool: Frame) {
  // The frame's element is fetched before the click, while the frame is sure to be there. Waiting
  // until it is hidden keeps a following step from meeting the old tool.
  const frame = await tool.frameElement();
  await tool.locator("#tab-return .van-nav-bar__left").dispatchEvent("click");
  await frame.waitForElementState("hidden");
}

/**
 * Compares two pictures 300 ms apart. A stream may stall for that long, so callers poll for the
 * answer they expect.
 */
async function moves(tool: Frame, selector: string) {
  const before = await pictureOf(tool, selector);
  await tool.waitForTimeout(300);
  return before !== (await pictureOf(tool, selector));
}

async function findRecordings(page: Page) {
  const tool = await openEntry(page, "Playback", "home");
  await tool.click("[id$=btn-search]");
  // The "～" after the time matches a recording's start, not its end. Playwright refuses to act on
  // several matches, hence `first`.
  return { tool, row: (from: string) => tool.locator("[id*=videoItem]", { hasText: `${from}～` }).first() };
}

// `hasTouch` is needed because Playwright's `tap` throws without it.
test("live view with pause, sound and full screen; then search, playback, seek and download", async () => {
  const { page, recorder, saved, openLiveView, streaming } = await start(4, { hasTouch: true });
  const tool = await openLiveView();
  for (const ch of [1, 2, 3, 4]) await expect.poll(() => showsRoad(tool, canvas(ch))).toBe(true);

  // Once the buttons have gone by themselves, the tap below has to bring them back.
  await tool.locator(".toolbar").first().waitFor({ state: "detached" });
  const first = tool.locator("[id$=videoChannel_0]");
  await first.tap();
  // The tap that brings the buttons presses none of them.
  const pause = first.locator("button[aria-label=Pause]");
  await pause.waitFor();
  const resume = first.getByRole("button", { name: "Resume" });
  // One try for the poll: it presses Pause, or taps again if the button has gone, and leaves it to
  // the next try to see Resume. The interval of a second keeps those taps from becoming a double
  // tap.
  const isPaused = async () => {
    if (await resume.isVisible()) return true;
    // On a busy machine the buttons have gone again before a tap reaches them: a click inside the page is quicker.
    await pause.dispatchEvent("click", {}, { timeout: 3000 }).catch(() => first.tap());
    return false;
  };
  await expect.poll(isPaused, { interval: 1000 }).toBe(true);
  await expect.poll(() => moves(tool, canvas(1))).toBe(false);
  // Channel 2 must go on, as a pause holds for one window only.
  await expect.poll(() => moves(tool, canvas(2))).toBe(true);

  // Returns a function, as `expect.poll` needs one to call again. `screen` is the box as
  // displayed, `pixels` the canvas's own size; they differ when the canvas is turned.
  const shape = (ch: number) => async () => ({
    screen: await tool.locator(canvas(ch)).boundingBox(),
    pixels: await tool.locator(canvas(ch)).evaluate(({ width, height }: HTMLCanvasElement) => [width, height]),
  });
  await press(tool, 0, "Full screen");
  // On an upright screen of 390 by 844 the canvas is 844 by 390, so it is shown turned by a
  // quarter. The wide window further down needs no turn, and both sizes agree.
  await expect.poll(shape(1)).toMatchObject({ screen: { width: 390, height: 844 }, pixels: [844, 390] });
  await expect.poll(() => showsRoad(tool, canvas(1))).toBe(true);
  // Back must leave full screen only: the other windows show again and the live view stays open.
  await pressBack(page);
  await tool.locator(canvas(2)).waitFor();
  await press(tool, 0, "Resume");
  await expect.poll(() => moves(tool, canvas(1))).toBe(true);

  // The wait starts before the press, since a line logged earlier than that would be missed.
  const sound = page.waitForEvent("console", (line) => line.text().includes("audio format 200 G711A 2"));
  await press(tool, 1, "Listen");
  await sound;

  await press(tool, 1, "Full screen");
  await page.setViewportSize({ width: 1280, height: 720 });
  await expect.poll(shape(2)).toMatchObject({ screen: { width: 1280, height: 720 }, pixels: [1280, 720] });
  await expect.poll(() => showsRoad(tool, canvas(2))).toBe(true);
  await press(tool, 1, "Full screen");

  await back(tool);
  await expect.poll(streaming).toEqual([]);

  const { tool: player, row } = await findRecordings(page);
  const pane = "#canvasVideo";
  // The click lands near the row's left edge, away from its button, which would start a download.
  await row("07:30:00").click({ position: { x: 40, y: 20 } });
  await expect.poll(() => showsRoad(player, pane)).toBe(true);
  await expect.poll(() => moves(player, pane)).toBe(true);
  await player.getByText("G711A").waitFor();

  await player.click(pane, { position: { x: 40, y: 40 } });
  await player.click("[id$=btn-progress]");
  // The start times of all playback requests so far, without the nine characters of the date
  // before them.
  const asked = () =>
    recorder.received.flatMap(({ messageID, body }) =>
      messageID === MessageId.PlaybackRequest ? decode9201(body).startTime.slice(9) : [],
    );
  // The click hits the middle of the bar, so a recording from 07:30 is asked for again from about
  // 07:45. Exactly two requests may be there: the first play and one seek.
  await expect.poll(asked).toEqual(["07-30-00", expect.stringMatching(/^07-(44-5|45-0)/)]);
  await expect.poll(() => moves(player, pane)).toBe(true);
  await expect.poll(() => showsRoad(player, pane)).toBe(true);

  await player.click("[id$=btn-fullscreen]");
  await expect.poll(() => player.locator(pane).boundingBox()).toMatchObject({ width: 1280, height: 720 });
  await pressBack(page);
  await row("12:30:15").waitFor();
  await player.getByRole("button", { name: "X", exact: true }).click();
  await expect.poll(streaming).toEqual([]);
  // After the stop the last picture must go too; this point has to turn black.
  await expect.poll(() => pixel(player, pane, 0.8, 0.33)).toEqual([0, 0, 0]);

  await row("12:30:15").getByRole("button").click();
  await row("12:30:15").getByText("Download Completed").waitFor();
  expect(saved()).toEqual([expect.stringMatching(/^CH1 20.*-12-30-15\.mp4$/)]);
}, 900_000);

/** As on many computers without a graphics processor. */
function withoutWebGL() {
  // The real method is kept for "2d". Other kinds get null, which is what a browser returns for a
  // context it can't give.
  const { getContext } = HTMLCanvasElement.prototype;
  Reflect.set(HTMLCanvasElement.prototype, "getContext", function (this: HTMLCanvasElement, kind: string) {
    return kind === "2d" ? getContext.call(this, kind) : null;
  });
}

test("without WebGL the live view shows its pictures too: whole or filling, paused in a new size, gone once cleared", async () => {
  const { page, openLiveView } = await start(5);
  // An init script runs only in documents loaded later, so it has to be added before the live view
  // opens.
  await page.addInitScript(withoutWebGL);
  const tool = await openLiveView();
  await expect.poll(() => showsRoad(tool, canvas(1))).toBe(true);
  // A point close to the top edge: black while the whole picture is shown with a bar above it,
  // coloured once the picture fills the canvas.
  const upperEdge = () => pixel(tool, canvas(1), 0.5, 0.02);
  expect(await upperEdge()).toEqual([0, 0, 0]);

  // While paused no new frame comes to cover a mistake, so the picture held has to be drawn again
  // in each new size.
  await press(tool, 0, "Pause");
  await press(tool, 0, "Full screen");
  await expect.poll(upperEdge).not.toEqual([0, 0, 0]);
  await expect.poll(() => showsRoad(tool, canvas(1))).toBe(true);
  await press(tool, 0, "Full screen");
  await expect.poll(upperEdge).toEqual([0, 0, 0]);
  await expect.poll(() => showsRoad(tool, canvas(1))).toBe(true);

  // The click and the reading share one synchronous step, so no frame of the next page can be
  // drawn in between. An alpha of 0 means that the canvas was cleared.
  const opacity = await tool.evaluate(() => {
    document.querySelector<HTMLElement>("[id$=nextPage]")?.click();
    const first = document.querySelector("canvas") as HTMLCanvasElement;
    return first.getContext("2d")?.getImageData(first.width / 2, first.height / 2, 1, 1).data[3];
  });
  expect(opacity).toBe(0);
  await expect.poll(() => showsRoad(tool, canvas(5))).toBe(true);
});

test("Back asks during a download; a cut link ends it as incomplete, and the page goes on", async () => {
  const { page, recorder, folder, saved } = await start(4);
  const { tool, row } = await findRecordings(page);
  const button = row("07:30:00").getByRole("button");
  // As slow as a playback, so that it can't be over too soon.
  recorder.downloadSpeed = 1;
  await button.click();
  await tool.locator("#tab-return .van-nav-bar__left").click();
  await page.getByText("If you leave now").waitFor();
  await page.getByRole("button", { name: "Cancel" }).click();

  // Waits until part of the recording is on disk, so that the cut falls within the download.
  // Before there is a file, the size is that of the folder itself.
  await expect.poll(() => statSync(join(folder, saved()[0] ?? "")).size).toBeGreaterThan(20_000);
  // Emptied before the cut, so that a `$WEB3VERSION` found below can only come from the new link.
  recorder.received.length = 0;
  recorder.cut();
  await button.getByText("Incomplete").waitFor();
  expect(saved()).toEqual([expect.stringMatching(/-07-30-00 incomplete\.mp4$/)]);

  recorder.downloadSpeed = DOWNLOAD_SPEED;
  await expect.poll(() => recorder.received.some(({ text }) => text.includes("$WEB3VERSION"))).toBe(true);
  await row("12:30:15").getByRole("button").click();
  await row("12:30:15").getByText("Download Completed").waitFor();
});

test("a link that is cut halts a playback, and Play goes on once it is back", async () => {
  const { page, recorder } = await start(4);
  const { tool, row } = await findRecordings(page);
  await row("07:30:00").click({ position: { x: 40, y: 20 } });
  await expect.poll(() => showsRoad(tool, "#canvasVideo")).toBe(true);
  recorder.received.length = 0;
  recorder.cut();
  // Play is pressed only after the page has spoken to the recorder again.
  await expect.poll(() => recorder.received.some(({ text }) => text.includes("$WEB3VERSION"))).toBe(true);
  await tool.click("[id$=btn-play]");
  await tool.waitForSelector("[id$=btn-pause]");
  await expect.poll(() => moves(tool, "#canvasVideo")).toBe(true);
});

test("twenty quick page turns leave exactly the shown streams open", async () => {
  const { openLiveView, streaming } = await start(9);
  const tool = await openLiveView();
  await tool.getByText("1 / 3").waitFor();
  // To and fro, each turn as soon as the page takes it.
  await tool.evaluate(async () => {
    // The first canvas's id tells which page is shown. The loop clicks every 20 ms until that id
    // changes, so each round is one turn that was really taken.
    const shown = () => document.querySelector("canvas")?.id;
    for (let turn = 0; turn < 21; turn++) {
      const before = shown();
      while (shown() === before) {
        // Two turns forward, then two back: turns 0 to 19 end on the first page, and turn 20 leads
        // to the second, with channels 5 to 8.
        document.querySelector<HTMLElement>(`[id$=${turn % 4 < 2 ? "next" : "prev"}Page]`)?.click();
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
    }
  });
  for (const ch of [5, 6, 7, 8]) await expect.poll(() => showsRoad(tool, canvas(ch))).toBe(true);
  await expect.poll(streaming).toEqual([5, 6, 7, 8]);
});

test("twenty openings and leavings, at any moment of the start, leave exactly the shown streams open", async () => {
  const { openLiveView, streaming } = await start(4);
  for (let opening = 0; opening < 20; opening++) {
    const tool = await openLiveView();
    await tool.waitForSelector("canvas");
    // The stay grows from 0 to 760 ms, so that leaving falls into a different moment of the start
    // each time.
    await tool.waitForTimeout(opening * 40);
    await back(tool);
  }
  // Checked before the last opening, as a stream left over from an earlier one would look like one
  // that is shown.
  await expect.poll(streaming).toEqual([]);
  const tool = await openLiveView();
  for (const ch of [1, 2, 3, 4]) await expect.poll(() => showsRoad(tool, canvas(ch))).toBe(true);
  expect(streaming()).toEqual([1, 2, 3, 4]);
});
