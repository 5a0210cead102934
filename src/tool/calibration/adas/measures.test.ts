/*
 * Checks that the form's centimetres and the recorder's tenths convert into each other both ways,
 * and that an unreadable measure is objected to before one that is out of range.
 */
import { expect, test } from "vitest";
import { listOf, measuresOfList, measuresOfQuery, measuresOfRecord, objectionTo, withMeasures } from "./measures.ts";

const measures = (text: string) => measuresOfList(text.split(" "));

test.each([
  ["165 50 120 100", "1,1650,325,1000,a,1200,b"],
  ["100 80 400 1", "1,1000,-300,10,a,4000,b"],
  ["165.7 72.75 120.1 100.7", "1,1657,101,1007,a,1201,b"],
])("the measures %s are the record %s", (text, record) => {
  // Width 165 with 50 to the left side gives 1650 / 2 - 500 = 325; width 100 with 80 gives 500 -
  // 800 = -300, so the offset may be negative.
  expect(withMeasures("1,0,0,0,a,0,b".split(","), measures(text)).join()).toBe(record);
  expect(measuresOfRecord(record.split(","))).toEqual(measures(text));
});

test.each([
  ["100 1 1 1", undefined],
  ["320.9 320 400 320", undefined],
  ["x 1 1 1", 0],
  ["99  1 1", 1],
  ["100 1", 2],
  ["100 1 1", 3],
  ["99 0 1 1", 5],
  ["321 1 1 1", 5],
  ["100 0 1 1", 6],
  ["100 1 401 1", 7],
  ["100 1 1 321", 8],
])("the objection to %j is %s", (text, objection) => {
  expect(objectionTo(measures(text))).toBe(objection);
});

test("what can't be read is empty", () => {
  expect(listOf(measuresOfRecord(["1", "", "50", "300"]))).toEqual(["", "", "", "30"]);
  for (const query of [undefined, "[1", "{}", "null"]) expect(measuresOfQuery(query)).toEqual(measuresOfList());
});
