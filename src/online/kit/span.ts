import dayjs from "dayjs";
import { DATE_TIME } from "../../protocol/platform/time.ts";

export interface Span {
  /** Local times, as "YYYY-MM-DD HH:mm:ss". */
  startTime: string;
  endTime: string;
}

/** Up to 10 they count hours back from now; from 1000, which is today, they count days back. */
export const QUICK_RANGES = ["1", "3", "5", "10", "1000", "1001", "1002", "1003"];
export const TODAY = "1000";

export function quickSpan(range: string): Span {
  const now = dayjs();
  const daysBack = Number(range) - Number(TODAY);
  const start = daysBack < 0 ? now.subtract(Number(range), "hour") : now.subtract(daysBack, "day").startOf("day");
  const end = daysBack > 0 ? now.subtract(1, "day").endOf("day") : now;
  return { startTime: start.format(DATE_TIME), endTime: end.format(DATE_TIME) };
}
