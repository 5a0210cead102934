import type { MediaResource } from "../../protocol/recorder/reply.ts";
import { convertDateFormat } from "../kit/dates.ts";

const UNITS = ["B", "KB", "MB", "GB"];

/** "1.50KB"; nothing is "-". */
export function sizeText(bytes: number): string {
  if (bytes === 0) return "-";
  const exponent = Math.floor(Math.log2(bytes) / 10);
  return `${(bytes / 1024 ** exponent).toFixed(2)}${UNITS[exponent]}`;
}

/** The recorder's list as it is shown, by channel. */
export const listRecordings = (found: MediaResource[]) =>
  found
    .map((recording) => ({
      ...recording,
      startTime: convertDateFormat(recording.startTime),
      endTime: convertDateFormat(recording.endTime),
      fileSize: sizeText(recording.fileSize),
    }))
    .sort((a, b) => a.logicalChannelNumber - b.logicalChannelNumber);
