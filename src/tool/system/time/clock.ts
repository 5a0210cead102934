import { setting } from "../../kit/command.ts";
import { isDigits, pad } from "../../kit/numbers.ts";

/** The "$SYSTEMTIME" record. Older recorders end it early; what they leave out stays out until it is chosen. */
export interface Clock {
  /** Year, month and day, as they came or were picked. */
  date: string[];
  /** "08:05:07" */
  time: string;
  pattern?: string;
  source?: string;
  /** 0 east of UTC, 1 west. */
  direction?: string;
  zoneHours?: string;
  /** In quarters of an hour. */
  zoneMinutes?: string;
  rest: string[];
}

export const patterns = ["YYYY-MM-DD", "MM-DD-YYYY", "DD-MM-YYYY"];
export const zoneHours = Array.from({ length: 15 }, (_, hour) => pad(hour, 2));
export const zoneMinutes = ["00", "15", "30", "45"];
/** The recorder's names of its time sources, in the order of their texts. */
export const sourceNames = ["No", "BD", "GNSS", "Server", "NTP"];

const twoDigits = (text: string) => (isDigits(text) ? pad(Number(text), 2) : text);

export function readClock(fields: string[]): Clock | undefined {
  const time = fields.slice(3, 6);
  if (time.length < 3 || !time.every(isDigits)) return undefined;
  const [pattern, source, direction, hours, zoneMinutes, ...rest] = fields.slice(6);
  return {
    date: fields.slice(0, 3),
    time: time.map(twoDigits).join(":"),
    pattern,
    source,
    direction,
    zoneHours: hours && twoDigits(hours),
    zoneMinutes,
    rest,
  };
}

export function clockSetting({ date, time, pattern, source, direction, zoneHours, zoneMinutes, rest }: Clock) {
  const codes = [pattern, source, direction, zoneHours, zoneMinutes];
  const known = codes.slice(0, codes.findLastIndex((code) => code !== undefined) + 1);
  return setting("$SYSTEMTIME", [...date, ...time.split(":"), ...known.map((code) => code ?? ""), ...rest]);
}

/** What the clock shows after some ms. The date stays as it came until midnight. */
export function laterBy(clock: Clock, ms: number): Clock {
  const [year = 0, month = 0, day = 0] = clock.date.map(Number);
  const [hours = 0, minutes = 0, seconds = 0] = clock.time.split(":").map(Number);
  const moment = new Date(0);
  const midnight = moment.setUTCFullYear(year, month - 1, day);
  const now = moment.setUTCHours(hours, minutes, seconds + Math.round(ms / 1000));
  if (Number.isNaN(now)) return clock;
  const [date = "", time = ""] = moment.toISOString().split(/[T.]/);
  return { ...clock, date: now - midnight < 86_400_000 ? clock.date : date.split("-"), time };
}

/** The date in the pattern with this code; in the first one for any other. */
export function dateText([year = "", month = "", day = ""]: string[], pattern = "0"): string {
  const parts: Record<string, string> = { YYYY: pad(year, 4), MM: twoDigits(month), DD: twoDigits(day) };
  const order = (patterns[Number(pattern)] ?? "YYYY-MM-DD").split("-");
  return order.map((part) => parts[part]).join("-");
}

/** The time sources of a "$CALIBRATIONTIMETYPE" reply. */
export const readSources = (fields: string[]) =>
  fields.flatMap((field) => {
    const [name = "", code] = field.split("*");
    return code === undefined ? [] : { name, code };
  });

/** How far the phone is from UTC, to the quarter of an hour, which is all that a recorder takes. */
export function getTimezoneOffsetHHMM(now: Date): [hours: string, minutes: string] {
  const quarters = Math.round(Math.abs(now.getTimezoneOffset()) / 15);
  return [pad(Math.floor(quarters / 4), 2), pad((quarters % 4) * 15, 2)];
}

/** The clock with the phone's date, time and zone. `sign` is the shell's: "+" for UTC and east of it. */
export function withPhoneTime(clock: Clock, now: Date, sign?: string): Clock {
  const [hours, minutes] = getTimezoneOffsetHHMM(now);
  const isEast = sign ? sign.includes("+") : now.getTimezoneOffset() <= 0;
  return {
    ...clock,
    date: [pad(now.getFullYear(), 4), pad(now.getMonth() + 1, 2), pad(now.getDate(), 2)],
    time: [now.getHours(), now.getMinutes(), now.getSeconds()].map((part) => pad(part, 2)).join(":"),
    direction: isEast ? "0" : "1",
    zoneHours: hours,
    zoneMinutes: String(zoneMinutes.indexOf(minutes)),
  };
}
