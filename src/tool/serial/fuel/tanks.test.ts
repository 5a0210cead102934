/*
 * Checks that a tank's record, listed or single, goes from a reply through the readers into the
 * right setting, and that the steps of its calibration are compared correctly with its capacity.
 */
import { expect, test } from "vitest";
import { isOverfilled, readSingleTank, readTanks, tankSetting } from "./tanks.ts";

/**
 * Without a "~" the record makes readTanks return an empty list, and only then is it split at its
 * commas for the single reader.
 */
const read = (record: string) => readTanks([record])[0] ?? readSingleTank(record.split(","));

// A reserved 0 turns empty while a 7 stays. A listed record needs 12 fields and a single one 9;
// with fewer, write gives null, which ends here as undefined.
test.each([
  ["1~2~15~1~400~4095~0~62~250~9~3~1~25*100~", "$OILPARAMV3,1,2,15,1,400,4095,,9,3,1,25*100,"],
  ["1~2~15~0~400~4095~7~62~250~9~3~1", "$OILPARAMV3,1,2,15,0,400,4095,7,9,3,1,"],
  ["0,5,15,2,400,4095,0,62,250,25*100,50*80", "$OILPARAMV3,0,5,15,2,400,4095,,25*100,50*80,"],
  ["1~2~15~0~400", undefined],
  ["0,5,15", undefined],
])("%s goes back as %s", (record, expected) => {
  const tank = read(record);
  expect(tank && tankSetting(tank)?.[0]).toBe(expected);
});

// The capacity loses its decimals first: 100.9 counts as 1000 tenths, so 60 + 40.5 litres, 1005
// tenths, are too many and 60 + 40 are not. An empty capacity becomes NaN, and no sum is greater
// than that.
test.each([
  ["17", "1*0.1~2*16.6~3*0.3", false],
  ["100.9", "1*60~2*40.5", true],
  ["100.9", "1*60~2*40", false],
  ["", "1*60", false],
])("%s litres with the steps %s: overfilled %s", (capacity, pairs, expected) => {
  expect(readTanks([`1~1~0~0~${capacity}~0~0~0~0~0~0~0~${pairs}`]).map(isOverfilled)).toEqual([expected]);
});
