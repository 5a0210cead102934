/*
 * Drives the log through the fake phone's storage and a fake clock. Printed lines wait in memory
 * until the batch timer or a direct storeLog call appends them to the stored list, so the tests
 * move time forward before they look at the result.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { getStrByteLength, PrintLog, storeLog } from "./printLog.ts";

const KEY = "storage_print_log";
const LIMIT = 3 * 1024 * 1024;

let phone: ReturnType<typeof useFakePhone>;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 0, 8, 9, 5, 3) });
  phone = useFakePhone();
});

/**
 * Moving on by the full batch time fires the pending timer, whenever it was started. Gives null
 * when nothing is stored.
 */
function kept(): string[] {
  vi.advanceTimersByTime(3000);
  return JSON.parse(phone.stored.get(KEY) ?? "null");
}

test("An entry holds the time, the level and each value as JSON", () => {
  const cyclic: { self?: object } = {};
  cyclic.self = cyclic;
  PrintLog.log("App Show", 3);
  PrintLog.warn({ a: 'q"' });
  PrintLog.error(new Error("lost"), cyclic, undefined);
  expect(kept()).toEqual([
    '2026-01-08 09:05:03 [ log ] -->"App Show"\n3\n',
    '2026-01-08 09:05:03 [ warn ] -->{"a":"q\\""}\n',
    '2026-01-08 09:05:03 [ error ] -->"Error: lost"\n"[object Object]"\nundefined\n',
  ]);
});

test("Neither the console nor the kept log shows a secret", () => {
  const shown = vi.spyOn(console, "log");
  PrintLog.log("login", { user: { username: "admin", password: "s3cret" }, token: "s3cret" });
  expect(kept()[0]).toContain('"username":"admin"');
  expect(JSON.stringify([kept(), shown.mock.calls])).not.toContain("s3cret");
});

test("A log over the limit loses its oldest entries, 30 at a time, before the next one is added", () => {
  /** 100 entries of the given size in all, commas between them included. */
  const fill = (bytes: number) => {
    // This letter takes two bytes in UTF-8, so a limit counted in characters would fail here.
    const entry = "я".repeat(15_000);
    const entries = Array.from({ length: 99 }, (_, index) => `${index}${entry}`);
    // The last entry fills up the rest; the 1 is the comma that joins it to the other 99.
    entries.push("x".repeat(bytes - getStrByteLength(entries) - 1));
    phone.stored.set(KEY, JSON.stringify(entries));
  };
  fill(LIMIT);
  PrintLog.log("fits");
  expect(kept()).toHaveLength(101);
  // The log is over the limit now, so 101 - 30 + 1 = 72 entries remain, beginning with number 30.
  PrintLog.log("the limit is passed now");
  expect(kept()).toHaveLength(72);
  expect(kept()[0]).toMatch(/^30я/);

  fill(LIMIT + 1);
  PrintLog.log("next");
  expect(kept()).toHaveLength(71);
});

test("A broken log starts anew, a cleared one too, and full storage loses only the line", () => {
  phone.stored.set(KEY, '{"a":1}');
  PrintLog.log(1);
  expect(kept()).toHaveLength(1);
  phone.storageFull = true;
  PrintLog.log(2);
  storeLog();
  phone.storageFull = false;
  PrintLog.log(3);
  expect(kept().map((entry) => entry.at(-2))).toEqual(["1", "3"]);
  phone.stored.clear();
  PrintLog.log(4);
  expect(kept()).toHaveLength(1);
});

test("Many lines cost one writing of the log, and lines that keep coming don't put it off", () => {
  const written = vi.spyOn(phone.stored, "set");
  // 300 lines at 10 ms take 3000 ms, so the timer set by the first line fires at the very end,
  // with all of them waiting.
  for (let line = 0; line < 300; line++) {
    PrintLog.log(line);
    vi.advanceTimersByTime(10);
  }
  expect(written).toHaveBeenCalledOnce();
  expect(kept()).toHaveLength(300);
});
