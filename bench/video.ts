import { execFileSync, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { H264, H265 } from "../src/protocol/recorder/transfer.ts";
import { cutPictures } from "../src/sample/recorder/clip.ts";
import type { stage as Stage } from "../test/video/stage.ts";
import { atLeast, under } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

declare const stage: typeof Stage;

interface Stream {
  name: string;
  file: string;
  type: number;
  packets: string[];
}

const CODECS = [
  { name: "H.264", clip: "src/sample/clips/road.h264", type: H264, encoder: ["libx264", "-x264-params"] },
  { name: "H.265", clip: "src/sample/clips/road.h265", type: H265, encoder: ["libx265", "-x265-params"] },
] as const;
const SIZES = [
  { width: 1280, height: 720, rate: "2000k", pictures: 300 },
  // As many pixels in all, or the quarter of a second in which the browser compiles the module would be the result.
  { width: 640, height: 360, rate: "600k", pictures: 1200 },
];
/** Only recordings are this large, and they play one at a time. */
const RECORDING_SIZE = { width: 1920, height: 1080, rate: "4000k", pictures: 300 };
const SLOTS = 4;

/** How fast the decoder module is, alone and four times at once, and whether the page still answers meanwhile. */
export async function benchVideo(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), "bench-video-"));
  const hasFfmpeg = spawnSync("ffmpeg", ["-version"]).status === 0;
  const streams = hasFfmpeg
    ? drawStreams(folder, SIZES)
    : CODECS.map(({ name, clip, type }) => readStream(name, clip, type));

  const recordings = hasFfmpeg ? drawStreams(folder, [RECORDING_SIZE]) : [];

  const product = await startWithBrowser();
  const page = await product.newPage({ deviceScaleFactor: 2 });
  await page.goto(`${product.url}test/video/index.html`);

  const lines: string[] = [];
  for (const stream of streams) {
    const alone = await play(page, stream, 1);
    const together = await play(page, stream, SLOTS);
    const native = hasFfmpeg ? `; ${compare(alone, stream)}` : "";
    lines.push(
      `Video ${stream.name}: ${alone} pictures/s in one worker, ${atLeast(together, "", 25)} in each of four at once${native}`,
    );
  }
  for (const stream of recordings) {
    const played = await play(page, stream, 1, 25);
    const fastest = await play(page, stream, 1);
    lines.push(
      `Recording ${stream.name}: plays at ${atLeast(played, " pictures/s", 25)}, decodes ${fastest}; ${compare(fastest, stream)}`,
    );
  }
  for (const stream of streams.slice(0, 2)) {
    const live = play(page, stream, SLOTS, 25);
    const taps = await tapDuring(page, live);
    const rank = (share: number) => Number(taps[Math.floor(taps.length * share)]);
    lines.push(
      `Live ${stream.name} in four slots: ${atLeast(await live, " pictures/s", 25)} in the slowest, ` +
        `answer to a tap after ${rank(0.5).toFixed()} ms, 95% within ${under(rank(0.95), " ms", 50)}`,
    );
  }
  await product.stop();
  rmSync(folder, { recursive: true });
  return lines;
}

function readStream(name: string, file: string, type: number): Stream {
  const packets = cutPictures(readFileSync(file), type).map(({ data }) => Buffer.from(data).toString("hex"));
  return { name, file, type, packets };
}

/** The clips are drawn and thus easy to decode; noise makes them as hard as a camera's picture. */
function drawStreams(folder: string, sizes: typeof SIZES): Stream[] {
  return sizes.flatMap(({ width, height, rate, pictures }) =>
    CODECS.map(({ name, clip, type, encoder: [encoder, option] }) => {
      const file = join(folder, `${height}.${type === H264 ? "h264" : "h265"}`);
      const filter = `loop=-1:100,scale=${width}:${height},noise=alls=8:allf=t`;
      const input = ["-v", "error", "-i", clip, "-vf", filter, "-frames:v", `${pictures}`];
      execFileSync("ffmpeg", [
        ...input,
        "-c:v",
        encoder,
        "-b:v",
        rate,
        option,
        "bframes=0:keyint=50:log-level=0",
        file,
      ]);
      return readStream(`${name} ${width} × ${height}`, file, type);
    }),
  );
}

function compare(speed: number, { file, packets }: Stream): string {
  const { stderr } = spawnSync("ffmpeg", ["-benchmark", "-threads", "1", "-i", file, "-f", "null", "-"]);
  const native = Math.round(packets.length / Number(/rtime=([\d.]+)/.exec(String(stderr))?.[1]));
  return `${atLeast((speed / native) * 100, "%", 33)} of ffmpeg's ${native} on one thread`;
}

/** Pictures per second of the slowest slot, fed at the pace of a recorder or as fast as it decodes. */
function play(page: Page, stream: Stream, slots: number, pace?: number): Promise<number> {
  return page.evaluate(({ type, packets, slots, pace }) => stage.play(type, packets, slots, pace), {
    ...stream,
    slots,
    pace,
  });
}

/** Taps until the video ends: the milliseconds from each tap to its painted answer, fastest first. */
async function tapDuring(page: Page, video: Promise<unknown>): Promise<number[]> {
  let ended = false;
  video.then(() => {
    ended = true;
  });
  while (!ended) await page.mouse.click(195, 800, { delay: 50 });
  return page.evaluate(() => stage.taps.splice(0).sort((one, other) => one - other));
}
