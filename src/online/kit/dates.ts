import { t as translate } from "../texts/catalogue.ts";

export const twoDigits = (value: number) => String(value).padStart(2, "0");

/** Seconds as "01:02:03". */
export const clockText = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => twoDigits(Math.floor(part))).join(":");

/** A local time by a pattern such as "yyyy-MM-dd hh:mm:ss"; q is the quarter, S the milliseconds. */
export function formatDate(pattern: string, date: Date): string {
  const parts = {
    M: date.getMonth() + 1,
    d: date.getDate(),
    h: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
    q: Math.floor(date.getMonth() / 3) + 1,
  };
  let text = pattern.replace(/y+/, ({ length }) => String(date.getFullYear()).slice(length > 4 ? -1 : -length));
  for (const [letter, value] of Object.entries(parts)) {
    text = text.replace(new RegExp(`${letter}+`), ({ length }) => (length > 1 ? twoDigits(value) : String(value)));
  }
  return text.replace("S", String(date.getMilliseconds()));
}

/** Seconds as days, hours, minutes and seconds, without those that are 0. */
export function formatDuration(seconds: unknown, t = translate): string {
  if (typeof seconds !== "number" || !(seconds >= 0)) return "--";
  const parts = [
    [Math.floor(seconds / 86_400), t("rtl.day")],
    [Math.floor(seconds / 3600) % 24, t("rtl.unit[0]")],
    [Math.floor(seconds / 60) % 60, t("rtl.unit[1]")],
    [seconds % 60, t("rtl.unit[2]")],
  ];
  return parts.map(([count, unit]) => (count ? `${count}${unit} ` : "")).join("") || `0${t("rtl.unit[2]")}`;
}

/** Year, month, day, hour, minute and second of a time text; zeros for a text without a time of day. */
export function splitDateTime(text: string): number[] {
  const [date = "", time] = text.split(" ");
  if (time === undefined) return [0, 0, 0, 0, 0, 0];
  const three = (parts: string[]) => [0, 1, 2].map((place) => Number.parseInt(parts[place] ?? "", 10));
  return [...three(date.split("-")), ...three(time.split(":"))];
}
