import type { RecordingRequest } from "../../protocol/host.ts";
import type { LinkRecording } from "../../protocol/recorder/reply.ts";
import type { RecordingQuery } from "../../protocol/recorder/requests.ts";
import { pad } from "../kit/numbers.ts";

export interface SearchForm {
  /** YYYY-MM-DD */
  currDate: string;
  /** HH:MM:SS */
  startTime: string;
  endTime: string;
  selectChn: number;
}

export const rowStatus = { idle: 0, downloading: 1, completed: 2, incomplete: 3, cancelled: 4 } as const;

/** A row of the list. Its times are YYYY-MM-DD HH:MM:SS in the recorder's own time, and so compare as texts. */
export interface Recording {
  id: number;
  startTime: string;
  endTime: string;
  ch: number;
  /** 1 main, 2 sub. */
  streamType: number;
  fileSize: LinkRecording["fileSize"];
  btnText?: string;
  btnStatus?: (typeof rowStatus)[keyof typeof rowStatus];
}

export function timeText(date: Date): string {
  const join = (fields: number[], sign: string) => fields.map((field) => pad(String(field), 2)).join(sign);
  const day = join([date.getFullYear(), date.getMonth() + 1, date.getDate()], "-");
  return `${day} ${join([date.getHours(), date.getMinutes(), date.getSeconds()], ":")}`;
}

export const readTime = (text: string) => new Date(text.replace(" ", "T"));

/** The recorder's form is YY-MM-DD-HH-MM-SS. */
const toRecorderTime = (text: string) => text.slice(2).replace(/[ :]/g, "-");
const fromRecorderTime = (text: string) => `20${text.slice(0, 8)} ${text.slice(9).replaceAll("-", ":")}`;

const windowOf = ({ currDate, startTime, endTime }: SearchForm) => ({
  startTime: `${currDate} ${startTime}`,
  endTime: `${currDate} ${endTime}`,
});

const query = (ch: number, span: { startTime: string; endTime: string }, streamType: number): RecordingQuery => ({
  logicalChannel: ch,
  startTime: toRecorderTime(span.startTime),
  endTime: toRecorderTime(span.endTime),
  alarmFlag: 0,
  resourceType: 0,
  streamType,
  storageType: 0,
});

/** Asks for both streams. */
export const searchRequest = (form: SearchForm) => query(form.selectChn, windowOf(form), 0);

export const playbackRequest = (row: Recording, audioEnabled: boolean): RecordingRequest => ({
  ...query(row.ch, row, row.streamType || 1),
  status: false,
  audioEnabled,
});

export const downloadRequest = (row: Recording): RecordingRequest => ({
  ...query(row.ch, row, row.streamType || 1),
  status: true,
  fileSize: row.fileSize,
});

/** The last second that can be chosen: a recording that began by then belongs to the day, wherever it ends. */
const DAY_END = "23:59:59";

/** The recordings of the chosen channel that lie wholly inside the window; undefined for a reply that is no list. */
export function readRecordings(reply: unknown, form: SearchForm): Recording[] | undefined {
  const { startTime: from, endTime: to } = windowOf(form);
  try {
    const records: LinkRecording[] = typeof reply === "string" ? JSON.parse(reply) : reply;
    return records
      .map(({ logicalChannel, startTime, endTime, streamType, fileSize }) => ({
        startTime: fromRecorderTime(startTime),
        endTime: fromRecorderTime(endTime),
        ch: Number(logicalChannel),
        streamType,
        fileSize,
      }))
      .filter(({ ch }) => ch === form.selectChn)
      .filter(({ startTime, endTime }) => startTime >= from && (form.endTime === DAY_END ? startTime : endTime) <= to)
      .map((row, id) => ({ id, ...row }));
  } catch {
    return undefined;
  }
}

export const isSameRecording = (one: Recording, other: Recording) =>
  (["ch", "startTime", "endTime", "streamType"] as const).every((field) => one[field] === other[field]);
