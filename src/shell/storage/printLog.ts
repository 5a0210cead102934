import dayjs from "dayjs";
import { DATE_TIME } from "../../protocol/platform/time.ts";
import { session } from "./storage.ts";

type Level = "log" | "warn" | "error";

const KEY = "print_log";
const LIMIT = 3_145_728;
const DROPPED_AT_ONCE = 30;
/** How long an entry may wait, in ms. */
const BATCH_TIME = 3000;
const SECRETS = /^(password|pwd|userPassword|encryptedPwd|wsPwd|token|sid|sessionId)$/i;

/** Entries that wait to be stored together: storing rewrites the whole log, which may be megabytes. */
const waiting: string[] = [];
let storing: ReturnType<typeof setTimeout> | undefined;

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
  const time = dayjs().format(DATE_TIME);
  waiting.push(`${time} [ ${level} ] -->${texts.map((text) => `${text}\n`).join("")}`);
  storing ??= setTimeout(storeLog, BATCH_TIME);
}

/** Stores the entries that wait, and gives the whole log. */
export function storeLog(): string[] {
  clearTimeout(storing);
  storing = undefined;
  const entries = session.list<string>(KEY);
  if (!waiting.length) return entries;
  let size = getStrByteLength(entries);
  for (const entry of waiting.splice(0)) {
    size = trim(entries, size);
    size += getStrByteLength(entry) + (entries.length ? 1 : 0);
    entries.push(entry);
  }
  session.setText(KEY, JSON.stringify(entries));
  return entries;
}

/**
 * The kept entries, oldest first, after dropping the oldest ones of a log that has grown too long.
 * No application imports this.
 */
export function getPrintLogSize(): string[] {
  const entries = storeLog();
  const size = getStrByteLength(entries);
  if (trim(entries, size) < size) session.set(KEY, entries);
  return entries;
}

/** Drops the oldest entries of a log of this size until it fits; gives the size that is left. */
function trim(entries: string[], size: number): number {
  let left = size;
  while (left > LIMIT) left -= getStrByteLength(entries.splice(0, DROPPED_AT_ONCE)) + (entries.length ? 1 : 0);
  return left;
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
