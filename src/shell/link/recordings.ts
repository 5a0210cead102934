import type { MediaResource } from "../../protocol/recorder/reply.ts";
import { sizeText } from "../../protocol/size.ts";
import { convertDateFormat } from "../kit/dates.ts";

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
