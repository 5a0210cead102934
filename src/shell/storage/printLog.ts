import dayjs from "dayjs";
import { session } from "./storage.ts";

type Level = "log" | "warn" | "error";

const KEY = "print_log";
const LIMIT = 3_145_728;
const DROPPED_AT_ONCE = 30;
const SECRETS = /^(password|pwd|userPassword|encryptedPwd|wsPwd|token|sid|sessionId)$/i;

/** The list as it was last stored, with its size: a log of megabytes isn't read and measured again for each line. */
let last = { text: "", size: 0 };

/** Writes to the console and keeps a bounded copy, which the log page shows. */
export const PrintLog = {
  log: (...values: unknown[]) => print("log", values),
  warn: (...values: unknown[]) => print("warn", values),
  error: (...values: unknown[]) => print("error", values),
};

function print(level: Level, values: unknown[]) {
  const texts = values.map(toText);
  console[level](...texts, callerLine());
  printOut(texts, level);
}

/** Where the log was called: the console itself would name this file for every line. */
const callerLine = () => new Error().stack?.split("\n")[4]?.trim() ?? "";

function printOut(texts: string[], level: Level) {
  const entry = `${dayjs().format("YYYY-MM-DD HH:mm:ss")} [ ${level} ] -->${texts.map((text) => `${text}\n`).join("")}`;
  if (!last.text || last.size > LIMIT || session.get(KEY) !== last.text) {
    const entries = getPrintLogSize();
    last = { text: JSON.stringify(entries), size: getStrByteLength(entries) };
  }
  const start = last.text === "[]" ? "[" : `${last.text.slice(0, -1)},`;
  last = { text: `${start}${JSON.stringify(entry)}]`, size: last.size + 1 + getStrByteLength(entry) };
  session.setText(KEY, last.text);
}

/** The kept entries, oldest first, after dropping the oldest ones of a log that has grown too long. */
export function getPrintLogSize(): string[] {
  const entries = session.list<string>(KEY);
  const tooLong = () => getStrByteLength(entries) > LIMIT;
  if (!tooLong()) return entries;
  while (tooLong()) entries.splice(0, DROPPED_AT_ONCE);
  session.set(KEY, entries);
  return entries;
}

/** The UTF-8 bytes of a value's text form; a list's entries are joined with commas. */
export const getStrByteLength = (value: unknown): number => new TextEncoder().encode(String(value)).length;

function toText(value: unknown): string {
  if (value instanceof Error) return JSON.stringify(String(value));
  try {
    return JSON.stringify(value, (key, field) => (SECRETS.test(key) ? "***" : field)) ?? "undefined";
  } catch {
    return JSON.stringify(String(value)); // a cyclic record or a bigint
  }
}
