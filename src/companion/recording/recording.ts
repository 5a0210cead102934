import type { Socket } from "node:net";
import type { PlaybackRequest, Result } from "../../protocol/companion.ts";
import { PacketReader } from "../../protocol/recorder/transfer.ts";
import { readSize } from "../../protocol/size.ts";
import { type Files, folders } from "../files.ts";
import { Mp4Writer } from "./mp4.ts";

/** What a download says besides its progress. */
const Outcome = { done: "100", incomplete: "101", cancelled: "103" };
const REPORT_EVERY = 500;
/**
 * How long a recorder may be silent, and how long once all that was asked for is here. The page gives a download up
 * after 30 s without a report, so it has to hear of the end before.
 */
const SILENCE = 25_000;
const LAST_SILENCE = 3000;
/** Between the asked time and the first or last picture there may be a gap. */
const TOLERANCE = 2000;
/** How far a recorder may send beyond the asked time. */
const OVERRUN = 10_000;
/** No camera fills more, in bytes per ms. */
const HIGHEST_RATE = 8000;

export interface Download {
  /** Takes the recorder's stream. */
  receive(socket: Socket): void;
  /** The recorder is gone: what has come stays. */
  interrupt(): void;
  /** The user wants nothing of it. */
  cancel(): void;
}

/**
 * Saves a recording as a video file. What came of an incomplete one stays, and its name says so. Where no file stays,
 * the download has failed.
 */
export function downloadRecording(
  { logicalChannel, startTime, endTime, fileSize }: PlaybackRequest,
  files: Files,
  report: (result: Result<"dowloadVideoFile">) => void,
): Download | undefined {
  const span = readTime(endTime) - readTime(startTime) || 0;
  // Where the clock was set back during the recording, nobody knows how long it is.
  const length = span < 0 ? Number.POSITIVE_INFINITY : Math.max(1, span);
  const name = `${folders.recordings}/CH${logicalChannel} 20${startTime}`;
  const tell = (msg: string, path?: string) => report({ code: 200, msg, path });
  const fail = () => report({ code: 500, msg: "No video file could be saved" });
  let file: ReturnType<Files["begin"]>;
  let writer: Mp4Writer;
  try {
    file = files.begin(`${name}.mp4`);
    writer = new Mp4Writer(file.part);
  } catch {
    fail();
    return undefined;
  }
  const { timeline } = writer;
  let reported = Number.NEGATIVE_INFINITY;
  let ended = false;
  let silence: NodeJS.Timeout | undefined;

  /** How much of the asked time has passed. A jump that is longer than all of it is no gap between recordings. */
  const covered = () => timeline.gaps.reduce((sum, gap) => (gap < length ? sum + gap : sum), timeline.duration);
  const outcome = () => (length - covered() <= TOLERANCE ? Outcome.done : Outcome.incomplete);
  const progress = () => (length < Number.POSITIVE_INFINITY ? covered() / length : writer.size / readSize(fileSize));
  const runsOn = () => timeline.duration > length + OVERRUN || writer.size > (length + OVERRUN) * HIGHEST_RATE;

  const end = (result = outcome()) => {
    if (ended) return;
    ended = true;
    clearTimeout(silence);
    try {
      if (writer.finish() && result !== Outcome.cancelled) {
        const path = files.free(result === Outcome.done ? `${name}.mp4` : `${name} incomplete.mp4`);
        file.keep(path);
        return tell(result, path);
      }
    } catch {
      // The folder is gone.
    }
    file.drop();
    if (result === Outcome.cancelled) tell(result);
    else fail();
  };
  const awaitMore = () => {
    clearTimeout(silence);
    silence = setTimeout(end, Math.abs(length - covered()) <= TOLERANCE && timeline.duration ? LAST_SILENCE : SILENCE);
  };
  awaitMore();

  return {
    receive(socket) {
      const reader = new PacketReader();
      socket.on("data", (bytes) => {
        try {
          for (const frame of reader.feed(bytes)) {
            if (!ended) writer.add(frame);
            if (runsOn()) end();
          }
        } catch {
          // The disk is full.
          end(Outcome.incomplete);
        }
        if (ended) return void socket.destroy();
        awaitMore();
        if (performance.now() - reported < REPORT_EVERY) return;
        reported = performance.now();
        tell(String(Math.min(99, Math.floor(progress() * 100))));
      });
      socket.once("close", () => end());
    },
    interrupt: () => end(),
    cancel: () => end(Outcome.cancelled),
  };
}

/** YY-MM-DD-HH-MM-SS in ms */
function readTime(text: string): number {
  const [year = 0, month = 1, day = 0, hour = 0, minute = 0, second = 0] = text.split("-").map(Number);
  return Date.UTC(2000 + year, month - 1, day, hour, minute, second);
}
