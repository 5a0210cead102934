import type { BrowserContextOptions, Frame } from "playwright-core";
import { expect, test } from "vitest";
import { logInToRecorder, openEntry, openPage, startProduct } from "../../../test/browser.ts";
import { pictureOf, showsRoad } from "../../../test/video/pixels.ts";

async function start(cameras: number, options?: BrowserContextOptions) {
  const { url, recorder } = await startProduct();
  recorder.vehicle.change("$CAMERAMODE", `$CAMERAMODE,${cameras},1#3:1*2*3*8;`);
  const page = await openPage(url, options);
  await logInToRecorder(page);
  return {
    page,
    openLiveView: () => openEntry(page, "Live view", "home"),
    streaming: () => [...recorder.streaming].sort((a, b) => a - b),
  };
}

const canvas = (ch: number) => `#canvasVideo_${ch}`;

async function press(tool: Frame, index: number, name: string) {
  const cell = tool.locator(`[id$=videoChannel_${index}]`);
  // Presses in quick succession would be a double tap.
  await tool.waitForTimeout(500);
  await cell.dispatchEvent("pointerdown");
  await cell.getByRole("button", { name }).click();
}

async function back(tool: Frame) {
  const frame = await tool.frameElement();
  await tool.locator("#tab-return .van-nav-bar__left").dispatchEvent("click");
  await frame.waitForElementState("hidden");
}

test("four moving pictures; pause, sound, and the full screen on a phone and in a wide window", async () => {
  const { page, openLiveView, streaming } = await start(4);
  const tool = await openLiveView();
  for (const ch of [1, 2, 3, 4]) await expect.poll(() => showsRoad(tool, canvas(ch))).toBe(true);

  await press(tool, 0, "Pause");
  const moves = async (ch: number) => {
    const before = await pictureOf(tool, canvas(ch));
    await tool.waitForTimeout(300);
    return before !== (await pictureOf(tool, canvas(ch)));
  };
  await expect.poll(() => moves(1)).toBe(false);
  await expect.poll(() => moves(2)).toBe(true);
  await press(tool, 0, "Resume");
  await expect.poll(() => moves(1)).toBe(true);

  const sound = page.waitForEvent("console", (line) => line.text().includes("audio format 200 G711A 2"));
  await press(tool, 1, "Listen");
  await sound;

  await press(tool, 1, "Full screen");
  const shape = async () => ({
    screen: await tool.locator(canvas(2)).boundingBox(),
    pixels: await tool.locator(canvas(2)).evaluate(({ width, height }: HTMLCanvasElement) => [width, height]),
  });
  await expect.poll(shape).toMatchObject({ screen: { width: 390, height: 844 }, pixels: [844, 390] });
  await page.setViewportSize({ width: 1280, height: 720 });
  await expect.poll(shape).toMatchObject({ screen: { width: 1280, height: 720 }, pixels: [1280, 720] });
  await expect.poll(() => showsRoad(tool, canvas(2))).toBe(true);
  await press(tool, 1, "Full screen");

  await back(tool);
  await expect.poll(streaming).toEqual([]);
});

test("twenty quick page turns leave exactly the shown streams open", async () => {
  const { openLiveView, streaming } = await start(9);
  const tool = await openLiveView();
  await tool.getByText("1 / 3").waitFor();
  // To and fro, each turn as soon as the page takes it.
  await tool.evaluate(async () => {
    const shown = () => document.querySelector("canvas")?.id;
    for (let turn = 0; turn < 21; turn++) {
      const before = shown();
      while (shown() === before) {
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
    await tool.waitForTimeout(opening * 40);
    await back(tool);
  }
  await expect.poll(streaming).toEqual([]);
  const tool = await openLiveView();
  for (const ch of [1, 2, 3, 4]) await expect.poll(() => showsRoad(tool, canvas(ch))).toBe(true);
  expect(streaming()).toEqual([1, 2, 3, 4]);
});
