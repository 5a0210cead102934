import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openPage } from "../../../test/browser.ts";
import { type Clip, subStream } from "../../sample/recorder/clip.ts";
import { Mp4Writer } from "./mp4.ts";

/** Four seconds with sound, as a recorder sends them. */
function record({ pictures, payloadType }: Clip): Buffer {
  const folder = mkdtempSync(join(tmpdir(), "recording-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const writer = new Mp4Writer(join(folder, "clip.mp4"));
  for (const [index, { data, isKey }] of pictures.entries()) {
    const timestamp = 1_700_000_000_000 + index * 40;
    writer.add({ channel: 1, payloadType, dataType: isKey ? 0 : 1, timestamp, data });
    writer.add({ channel: 1, payloadType: 6, dataType: 3, timestamp, data: new Uint8Array(320).fill(0xd5) });
  }
  expect(writer.finish()).toBe(true);
  return readFileSync(join(folder, "clip.mp4"));
}

test("a browser plays a downloaded recording and finds every place in it", async () => {
  const page = await openPage("about:blank");
  const file = record(subStream).toString("base64");
  await page.setContent(`<video src="data:video/mp4;base64,${file}"></video>`);
  const video = await page.evaluate(async () => {
    const video = document.querySelector("video") as HTMLVideoElement;
    const next = (event: string) => new Promise((resolve) => video.addEventListener(event, resolve, { once: true }));
    if (video.readyState < 2) await next("loadeddata");
    video.currentTime = 3.5;
    await next("seeked");
    const { videoWidth, videoHeight, duration, currentTime, error } = video;
    return { videoWidth, videoHeight, duration, currentTime, error };
  });
  expect(video).toEqual({ videoWidth: 640, videoHeight: 360, duration: 4, currentTime: 3.5, error: null });
});
