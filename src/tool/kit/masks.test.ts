/*
 * Checks the conversions between a number and its ticks in one table, whose rows pair a result
 * with the value expected.
 */
import { expect, test } from "vitest";
import {
  baseChange,
  baseChangeAlarm,
  binaryToDecimal,
  byteChange,
  byteChangeAlarm,
  convertToBinary,
  decimalToBinary,
} from "./masks.ts";

// Ticks beyond the width are dropped: [1, 3, 9] in 8 bits gives 1 + 4 = 5, while width 32 keeps
// tick 9 as 256.
test.each<[result: unknown, expected: unknown]>([
  [baseChange(5).join(""), "00000101"],
  [baseChange("300").join(""), "100101100"],
  [baseChangeAlarm("101"), [1, 3]],
  [baseChangeAlarm(""), []],
  [convertToBinary("12"), [3, 4]],
  [convertToBinary(16), [5]],
  [convertToBinary("x"), []],
  [byteChange([0, 2, 8]), 5],
  [byteChangeAlarm([1, 3, 9]), 5],
  [byteChangeAlarm([1, 9, 32], 32), 2 ** 31 + 257],
  [decimalToBinary("5"), [true, false, true, false, false, false]],
  [decimalToBinary(64), [false, false, false, false, false, false, true]],
  [decimalToBinary(5, "CheckboxGroup"), [0, 2]],
  [binaryToDecimal([1, 0, 1, 0, 0, 0]), 5],
  [binaryToDecimal([0, 2], "CheckboxGroup"), 2],
])("masks and ticks: %j", (result, expected) => {
  expect(result).toEqual(expected);
});
