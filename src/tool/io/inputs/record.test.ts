/*
 * Tests the functions that turn input records into form values and back, without a page. Records
 * are split by hand at the separator and go through inputOf and recordOf, which should change
 * nothing but codes that aren't listed. The other cases cover records cut or shifted by a
 * swallowed separator, names that can't be sent, the input behind a menu entry and the bits of a
 * state report.
 */
import { expect, test } from "vitest";
import { choices } from "../../kit/rows/choices.ts";
import { findInput } from "./functions.ts";
import {
  activeEvents,
  inputOf,
  isEventName,
  isWhole,
  readInputs,
  recorderInputs,
  recordOf,
  unitInputs,
} from "./record.ts";

/**
 * Values and positions disagree on purpose: code 0 is the value of CH1 but the position of No,
 * while 2 is only a position, that of Polling with value 9.
 */
const switches = choices(["No", "CH1", "Polling"], [255, 0, 9]);

test.each([
  ["a switch is matched by value first", "A~1~0~0~E~5~1~0~3~2~1~2~4~6", "A~1~0~0~E~5~1~0~3~2~1~2~4~6"],
  ["then by position", "A~1~0~2~E~5~1~0~3~2~1~2~4~6", "A~1~0~9~E~5~1~0~3~2~1~2~4~6"],
  ["else it stays, as do further fields", "A~1~0~7~E~5~1~0~3~1~1~1~4~6~3~2~x", "A~1~0~7~E~5~1~0~3~1~1~1~4~6~3~2~x"],
  ["an empty one stays empty", "A~1~0~~E~5~1~0~3~2~1~2~4~6", "A~1~0~~E~5~1~0~3~2~1~2~4~6"],
  ["unknown report and capture codes become 0", "A~1~0~0~E~5~1~0~3~7~1~-1~4~6", "A~1~0~0~E~5~1~0~3~0~1~0~4~6"],
])("%s", (_, received, written) => {
  const record = received.split("~");
  expect(recordOf(inputOf(record), record, switches).join("~")).toBe(written);
});

test("a record is of use unless a letter has swallowed a separator", () => {
  const record = "A~1~0~0~Дверь^2~5~1~0~3~2~1~2~4~6~1~2".split("~");
  const lengths = [13, 14, 15, 16].map((length) => record.slice(0, length));
  expect(lengths.map((fields) => isWhole(fields, recorderInputs))).toEqual([false, true, false, true]);
  const unit = lengths.map((fields) => fields.with(4, "Дверь"));
  expect(unit.map((fields) => isWhole(fields, unitInputs))).toEqual([false, true, true, true]);
  // One "^" is gone after the name, so name and mask merge into "Caf閊^5" and 15 fields are left of
  // 16.
  const swallowed = "A^^1^^0^^0^^Caf閊^5^^1^^0^^3^^2^^1^^2^^4^^6^^1^^2".split("^^");
  const cases = [swallowed, swallowed.slice(0, 14), record];
  expect(cases.map((fields) => isWhole(fields, unitInputs))).toEqual([false, false, true]);
});

test("an event name can't hold what would part the records", () => {
  expect(["a,b", "a~b", "a!", ";", "a^^b", "a^"].filter(isEventName)).toEqual([]);
  expect(["", "Door 2*", "a^b"].every(isEventName)).toBe(true);
});

// In the last row both inputs are lifts, so none is free and position 0 is the fallback.
test.each([
  ["1*0,2*24,3*23", "1", 1, true],
  ["1*0,2*24,3*23", "2", 2, true],
  ["1*24,2*5", "2", 1, false],
  ["1*24,2*24", "2", 0, false],
])("of %s, entry type %s edits position %i", (entries, entryType, index, isFound) => {
  expect(findInput(entries.split(","), entryType)).toEqual({ index, isFound });
});

test("active inputs, also beyond the 32nd", () => {
  const inputs = Array.from({ length: 34 }, (_, index) => `IO~1~0~0~event ${index + 1}~0`);
  const { records } = readInputs(["4", ...inputs], "~");
  // 2 ** 33 is bit 33, the 34th input, which 32-bit operators would lose.
  expect(activeEvents(records, String(2 ** 33 + 5))).toEqual(["event 1", "event 3", "event 34"]);
  expect(activeEvents(records, "x")).toEqual([]);
});
