import { isOn, setting } from "../../kit/command.ts";
import { binaryToDecimal, boxCount, decimalToBinary } from "../../kit/masks.ts";
import { formatTime } from "../../kit/timeText.ts";

/** The alarm for driving too long or too fast: how it makes itself heard, and from when on. */
export interface Limit {
  enable: boolean;
  buzzer: boolean;
  broadcasting: boolean;
  /** A mask; the recorder writes one digit for each output, the first for output 1. */
  outputs: number;
  outputCount: number;
  /** The four times of fatigue, or the speeds and durations of overspeed, and all that follows them. */
  values: string[];
}

export function readLimit([enable, buzzer, broadcasting, outputs, ...values]: string[]): Limit | undefined {
  if (outputs === undefined || outputs.length > boxCount(String(outputs.length))) return undefined;
  return {
    enable: isOn(enable),
    buzzer: isOn(buzzer),
    broadcasting: isOn(broadcasting),
    outputs: binaryToDecimal([...outputs].map((digit) => Number(isOn(digit)))),
    outputCount: outputs.length,
    values,
  };
}

function limitSetting(name: string, limit: Limit) {
  const { enable, buzzer, broadcasting, outputs, outputCount, values } = limit;
  const digits = decimalToBinary(outputs, "Checkbox", outputCount).slice(0, outputCount).map(Number).join("");
  // A value that was entered behind the end of a short reply leaves gaps before it.
  return setting(name, [enable, buzzer, broadcasting, digits, ...Array.from(values, (value = "") => value)]);
}

/** What doesn't read as a time stays as it came. */
const inForm = (format: Parameters<typeof formatTime>[0], text: string) =>
  /^\d+(:\d+)+$/.test(text) ? formatTime(format, text) : text;

const withTimes = (format: "HH:MM" | "H:M", limit: Limit): Limit => ({
  ...limit,
  values: Array.from(limit.values, (value = "", position) => (position < 4 ? inForm(format, value) : value)),
});

export function readFatigue(fields: string[]): Limit | undefined {
  const limit = readLimit(fields);
  return limit && withTimes("HH:MM", limit);
}

export const fatigueSetting = (limit: Limit) => limitSetting("$FATIGUE", withTimes("H:M", limit));
export const overspeedSetting = (limit: Limit) => limitSetting("$OVERSPEED", limit);

/** The hours in which a limit of the night holds. */
export interface NightLimit {
  enable: boolean;
  start: string;
  end: string;
}

export const noNightLimit: Readonly<NightLimit> = { enable: false, start: "00:00:00", end: "00:00:00" };

export function readNightLimit([enable, ...fields]: string[]): NightLimit | undefined {
  const times = fields.slice(0, 6);
  if (times.length < 6 || times.some((part) => part.includes(":"))) return undefined;
  const time = (parts: string[]) => inForm("HH:MM:SS", parts.join(":"));
  return { enable: isOn(enable), start: time(times.slice(0, 3)), end: time(times.slice(3)) };
}

export const nightLimitSetting = (name: string, { enable, start, end }: NightLimit) =>
  setting(name, [enable, ...[start, end].flatMap((time) => inForm("H:M:S", time).split(":"))]);
