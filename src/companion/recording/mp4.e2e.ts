/*
 * Builds a recording with Mp4Writer from sample frames and has a real browser judge it. The
 * finished bytes go into the page as a data URL, so no server is needed. The page seeks first,
 * then plays to the end, and hands back plain values to compare.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openPage } from "../../../test/browser.ts";
import { type Clip, subStream, takeApart } from "../../sample/recorder/clip.ts";
import { Mp4Writer } from "./mp4.ts";

/** Four seconds with sound, from a recorder that sends the parameter sets in a frame of their own. */
function record({ pictures, payloadType }: Clip): Buffer {
  const folder = mkdtempSync(join(tmpdir(), "recording-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const writer = new Mp4Writer(join(folder, "clip.mp4"));
  for (const [index, { data, isKey }] of pictures.entries()) {
    const timestamp = 1_700_000_000_000 + index * 40;
    for (const frame of takeApart(data, payloadType))
      writer.add({ channel: 1, payloadType, dataType: isKey ? 0 : 1, timestamp, data: frame });
    // At 8000 samples a second, 320 bytes last 40 ms, exactly one picture step, so both tracks
    // stay equally long.
    writer.add({ channel: 1, payloadType: 6, dataType: 3, timestamp, data: new Uint8Array(320).fill(0xd5) });
  }
  expect(writer.finish()).toBe(true);
  return readFileSync(join(folder, "clip.mp4"));
}

test("a browser plays a downloaded recording and finds every place in it", async () => {
  const page = await openPage("about:blank");
  const file = record(subStream).toString("base64");
  await page.setContent(`<video muted src="data:video/mp4;base64,${file}"></video>`);
  const video = await page.evaluate(async () => {
    const video = document.querySelector("video") as HTMLVideoElement;
    const next = (event: string) => new Promise((resolve) => video.addEventListener(event, resolve, { once: true }));
    // The event may have fired already, and waiting for it then would never end.
    if (video.readyState < 2) await next("loadeddata");
    video.currentTime = 3.5;
    await next("seeked");
    // Read before the rewind below, which would lose the 3.5.
    const { videoWidth, videoHeight, duration, currentTime } = video;
    const end = Promise.race([next("ended"), next("error")]);
    Object.assign(video, { currentTime: 0, playbackRate: 16 });
    video.play().catch(() => {});
    await end;
    return { videoWidth, videoHeight, duration, currentTime, error: video.error?.message };
  });
  // toEqual passes over an undefined error, while a message fails. 100 pictures of 40 ms make the
  // 4 seconds.
  expect(video).toEqual({ videoWidth: 640, videoHeight: 360, duration: 4, currentTime: 3.5 });
});
