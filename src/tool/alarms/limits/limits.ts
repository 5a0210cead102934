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

function limitSetting(name: string, limit: Limit, write: (value: string, position: number) => string) {
  const { enable, buzzer, broadcasting, outputs, outputCount, values } = limit;
  const digits = decimalToBinary(outputs, "Checkbox", outputCount).slice(0, outputCount).map(Number).join("");
  // A value that was entered behind the end of a short reply leaves gaps before it.
  const texts = Array.from(values, (value = "", position) => write(value, position));
  return setting(name, [enable, buzzer, broadcasting, digits, ...texts]);
}

export const isTime = (text: string) => /^\d+(:\d+)+$/.test(text);
/** What doesn't read as a time goes back as it came. */
const writeTime = (format: "H:M" | "H:M:S", text: string) => (isTime(text) ? formatTime(format, text) : text);

export const overspeedSetting = (limit: Limit) => limitSetting("$OVERSPEED", limit, (value) => value);
export const fatigueSetting = (limit: Limit) =>
  limitSetting("$FATIGUE", limit, (value, position) => (position < 4 ? writeTime("H:M", value) : value));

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
  return { enable: isOn(enable), start: times.slice(0, 3).join(":"), end: times.slice(3).join(":") };
}

export const nightLimitSetting = (name: string, { enable, start, end }: NightLimit) =>
  setting(name, [enable, ...[start, end].flatMap((time) => writeTime("H:M:S", time).split(":"))]);
