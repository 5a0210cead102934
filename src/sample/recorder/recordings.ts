/*
 * Makes up the recordings that a search finds. `findRecordings` walks the days of the filter,
 * `recordingsOf` lays the same trips on each date for four channels and both stream types, and the
 * filter then drops what doesn't match. Sizes follow from the clip and the length of time, and
 * nothing is kept between calls.
 */
import type { MediaResource } from "../../protocol/recorder/reply.ts";
import { type Clip, mainStream, PICTURES_PER_SECOND, subStream } from "./clip.ts";

const DAY = 86_400_000;
/** The stream types of recordings. */
export const MAIN = 1;
export const SUB = 2;
/** What one reply can hold. */
const MAX_DAYS = 14;

/** Every day the same trips; the recorder begins a new file at every half hour. */
const files = [
  ["07-12-40", "07-30-00"],
  ["07-30-00", "08-00-00"],
  ["08-00-00", "08-21-35"],
  ["10-05-10", "10-30-00"],
  ["10-30-00", "10-52-20"],
  ["12-30-15", "12-31-00"],
  ["15-40-00", "16-00-00"],
  ["16-00-00", "16-24-30"],
] as const;

export interface RecordingFilter {
  /** 0: all, as for the stream type */
  channel: number;
  streamType: number;
  /** YY-MM-DD-HH-MM-SS */
  startTime: string;
  endTime: string;
}

export type Recording = Omit<MediaResource, "fileSizeKB" | "fileSizeMB" | "fileSizeGB">;

export function findRecordings({ channel, streamType, startTime, endTime }: RecordingFilter): Recording[] {
  const found: Recording[] = [];
  // The walk begins at midnight, so that a file which began before the start time but runs past it
  // is found too.
  const first = readTime(startTime.slice(0, 8));
  const last = Math.min(readTime(endTime), first + MAX_DAYS * DAY);
  for (let day = first; day <= last; day += DAY) found.push(...recordingsOf(new Date(day).toISOString().slice(2, 10)));
  // Times compare as text because each part has two digits and the year comes first. Both bounds
  // are strict: 07-30-00 to 08-00-00 finds the one file between them, not the neighbours that
  // touch it.
  return found.filter(
    (recording) =>
      (channel === 0 || recording.logicalChannelNumber === channel) &&
      (streamType === 0 || recording.streamType === streamType) &&
      recording.endTime > startTime &&
      recording.startTime < endTime,
  );
}

function recordingsOf(date: string): Recording[] {
  return files.flatMap(([start, end]) =>
    [1, 2, 3, 4].flatMap((logicalChannelNumber) =>
      [MAIN, SUB].map((streamType) => {
        const startTime = `${date}-${start}`;
        const endTime = `${date}-${end}`;
        return {
          logicalChannelNumber,
          startTime,
          endTime,
          alarmFlag: 0,
          audioVideoResourceType: 0,
          streamType,
          storageType: 1,
          fileSize: measure(clipOf(streamType), countPictures(startTime, endTime)),
        };
      }),
    ),
  );
}

export function clipOf(streamType: number): Clip {
  return streamType === SUB ? subStream : mainStream;
}

export function countPictures(startTime: string, endTime: string): number {
  return ((readTime(endTime) - readTime(startTime)) / 1000) * PICTURES_PER_SECOND;
}

/**
 * The clip counts as played over and over: 25 pictures of a clip of 10 are two whole rounds and
 * its first five. Sound isn't counted.
 */
function measure({ pictures }: Clip, count: number): number {
  const size = (part: Clip["pictures"]) => part.reduce((sum, { data }) => sum + data.length, 0);
  return Math.floor(count / pictures.length) * size(pictures) + size(pictures.slice(0, count % pictures.length));
}

/** YY-MM-DD, perhaps with -HH-MM-SS, in ms. */
function readTime(text: string): number {
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = text.split("-").map(Number);
  // `Date.UTC` counts months from 0 and takes years below 100 as 19xx. A date alone gives
  // midnight.
  return Date.UTC(2000 + year, month - 1, day, hour, minute, second);
}
