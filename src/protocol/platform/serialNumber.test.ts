/*
 * Tries texts around the length limits, and with foreign letters, on both functions.
 */
import { expect, test } from "vitest";
import { isSNValid, processDeviceSN } from "./serialNumber.ts";

// A key doesn't depend on the kind: 16 plain digits are false yet have one. Five last characters
// with a letter among them are cut off, which leaves 12345678901A seven, one too few.
test.each([
  ["ABCM0123456789", false, "23456789"],
  ["ABCM01234567890", "old", "34567890"],
  ["12345CMMR89012345", "old", "89012345"],
  ["1234567890123456", false, "90123456"],
  ["123456789012345678", "new", "12345678"],
  ["TVK0123456789ABCDE", "new", "23456789"],
  ["SN:X5PRO249100791901A7C", "new", "91007919"],
  ["https://example.com/r?sn=X5PRO249100791901A7C", "new", "91007919"],
  ["КАМАЗ5490_А123ВС77", false, "49012377"],
  ["Actros 1845 MA-TT 1234", false, "18451234"],
  ["12345678901A", false, null],
  ["ABCDEFG1234567", false, null],
])("%s: kind %s, search key %s", (serialNumber, kind, key) => {
  expect(isSNValid(serialNumber)).toBe(kind);
  expect(processDeviceSN(serialNumber)).toBe(key);
});
