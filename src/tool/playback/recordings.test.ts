import { expect, test } from "vitest";
import { readRecordings } from "./recordings.ts";

const form = { currDate: "2026-03-07", startTime: "10:00:00", endTime: "11:00:00", selectChn: 2 };
const record = (start: string, end: string, logicalChannel = 2) => ({
  logicalChannel,
  startTime: `26-03-07-${start}`,
  endTime: `26-03-07-${end}`,
  streamType: 2,
  fileSize: "8.40MB",
});

test("only the channel's recordings that lie wholly inside the window are listed, from a list or its text", () => {
  const records = [
    record("09-59-59", "10-30-00"),
    record("10-30-00", "11-00-01"),
    record("10-00-00", "10-30-00", 1),
    record("10-00-00", "11-00-00"),
  ];
  const rows = [
    {
      id: 0,
      startTime: "2026-03-07 10:00:00",
      endTime: "2026-03-07 11:00:00",
      ch: 2,
      streamType: 2,
      fileSize: "8.40MB",
    },
  ];
  expect(readRecordings(records, form)).toEqual(rows);
  expect(readRecordings(JSON.stringify(records), form)).toEqual(rows);
});

test("a recording that reaches midnight belongs to the day on which it began", () => {
  const night = { ...record("23-50-00", ""), endTime: "26-03-08-00-10-00" };
  const found = (currDate: string, endTime = "23:59:59") =>
    readRecordings([night], { ...form, currDate, startTime: "00:00:00", endTime })?.length;
  expect([found("2026-03-07"), found("2026-03-07", "23:59:58"), found("2026-03-08")]).toEqual([1, 0, 0]);
});

test.each(["[", "{}", null])("%s is no list", (reply) => {
  expect(readRecordings(reply, form)).toBeUndefined();
});
