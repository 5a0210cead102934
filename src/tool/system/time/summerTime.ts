import { isOn, setting } from "../../kit/command.ts";
import { isDigits, pad } from "../../kit/numbers.ts";

/** Such as the last Sunday of March at two. All count from 0, weekdays from Sunday, the time in minutes. */
export type Moment = Record<"month" | "week" | "weekday" | "minutes", string>;

export interface SummerTime {
  enabled: boolean;
  start: Moment;
  end: Moment;
}

const momentOf = ([month = "", week = "", weekday = "", minutes = ""]: string[]) => ({ month, week, weekday, minutes });
const fieldsOf = ({ month, week, weekday, minutes }: Moment) => [month, week, weekday, minutes];

export const readSummerTime = (fields: string[]): SummerTime | undefined =>
  fields.length < 9
    ? undefined
    : { enabled: isOn(fields[0]), start: momentOf(fields.slice(1)), end: momentOf(fields.slice(5)) };

export const summerTimeSetting = ({ enabled, start, end }: SummerTime) =>
  setting("$DST", [enabled, ...fieldsOf(start), ...fieldsOf(end)]);

/** Minutes after midnight as "HH:MM"; empty when they are no number. */
export const getTime = (minutes: string) =>
  isDigits(minutes) ? `${pad(Math.floor(Number(minutes) / 60), 2)}:${pad(Number(minutes) % 60, 2)}` : "";

export function setTime(time: string): string {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return String(hours * 60 + minutes);
}
