import dayjs from "dayjs";
import { DATE_TIME } from "../../protocol/platform/time.ts";

/** The recorder's form of a time. */
const RECORDER_FORMAT = "YY-MM-DD-HH-mm-ss";

/** Local time in one of the two forms; any other format gives the default one. */
export function formatTime(date: Date, format = DATE_TIME): string {
  return dayjs(date).format(format.includes(RECORDER_FORMAT) ? RECORDER_FORMAT : DATE_TIME);
}

/** A recorder's time, "26-1-8-9-5-3", as "2026-01-08 09:05:03". */
export function convertDateFormat(time: string): string {
  const [year, month, day, hour, minute, second] = time.split("-").map((field) => field.padStart(2, "0"));
  return `20${year}-${month}-${day} ${hour}:${minute}:${second}`;
}

/** From the start of today to now. */
export function getNowTimeDate(): { start: string; end: string } {
  const now = new Date();
  return { start: formatTime(dayjs(now).startOf("day").toDate()), end: formatTime(now) };
}

/** The side of UTC on which the phone's time zone lies. */
export const getTimeZone = (): "+" | "-" => (new Date().getTimezoneOffset() > 0 ? "-" : "+");
