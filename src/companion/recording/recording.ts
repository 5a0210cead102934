import type { Socket } from "node:net";
import type { PlaybackRequest } from "../../protocol/companion.ts";
import { PacketReader } from "../../protocol/recorder/transfer.ts";
import type { Files } from "../files.ts";
import { Mp4Writer } from "./mp4.ts";

/** What a download says besides its progress. */
const Outcome = { done: "100", incomplete: "101", cancelled: "103" };
const REPORT_EVERY = 500;
/** A recorder that is silent for so long has sent all that it has. */
const SILENCE = 10_000;
/** Between the asked time and the first or last picture there may be a gap. */
const TOLERANCE = 2000;

export interface Download {
  /** Takes the recorder's stream. */
  receive(socket: Socket): void;
  cancel(): void;
}

/** Saves a recording as a video file. What came of an incomplete one stays. */
export function downloadRecording(
  { logicalChannel, startTime, endTime }: PlaybackRequest,
  files: Files,
  report: (msg: string, path?: string) => void,
): Download {
  const path = files.free(`_doc/MDVR/video/CH${logicalChannel} 20${startTime}.mp4`);
  const file = files.begin(path);
  const writer = new Mp4Writer(file.part);
  const length = Math.max(1, readTime(endTime) - readTime(startTime));
  let reported = 0;
  let ended = false;

  const end = (outcome: string) => {
    if (ended) return;
    ended = true;
    clearTimeout(patience);
    if (writer.finish() && outcome !== Outcome.cancelled) {
      file.keep();
      report(outcome, path);
    } else {
      file.drop();
      report(outcome === Outcome.done ? Outcome.incomplete : outcome);
    }
  };
  const patience = setTimeout(() => end(Outcome.incomplete), SILENCE);

  return {
    receive(socket) {
      clearTimeout(patience);
      const reader = new PacketReader();
      socket.on("data", (bytes) => {
        try {
          for (const frame of reader.feed(bytes)) writer.add(frame);
        } catch {
          // The disk is full.
          socket.destroy();
        }
        if (Date.now() - reported < REPORT_EVERY) return;
        reported = Date.now();
        report(String(Math.min(99, Math.floor((writer.duration / length) * 100))));
      });
      socket.setTimeout(SILENCE, () => socket.destroy());
      socket.once("close", () => {
        end(length - writer.duration <= TOLERANCE ? Outcome.done : Outcome.incomplete);
      });
    },
    cancel: () => end(Outcome.cancelled),
  };
}

/** YY-MM-DD-HH-MM-SS in ms */
function readTime(text: string): number {
  const [year = 0, month = 1, day = 0, hour = 0, minute = 0, second = 0] = text.split("-").map(Number);
  return Date.UTC(2000 + year, month - 1, day, hour, minute, second);
}
