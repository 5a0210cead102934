/*
 * Checks how `BleUtils` reads the recorder's replies, incomplete entries included, and which
 * spellings of an address it accepts.
 */
import { expect, test } from "vitest";
import { BleUtils } from "./bleUtils.ts";

test("vendors and types are read, and what lacks its separator or name is left out", () => {
  // The later `3*A*x` replaces `3*Old` and loses its third part; `4` and `7` lack their
  // separators.
  expect(BleUtils.getSupportTypeList("$BLUETOOTHSUPPORTTYPE,1^^3*Old^3*A*x^4^5*B,7,2^^;")).toEqual({
    1: { 3: "A", 5: "B" },
    2: {},
  });
  // The leading "a" belongs to type 0, which is added to the reply; `x` parses to NaN and 9 lies
  // beyond the names.
  expect(BleUtils.getTypeList("$BLUETOOTHTYPE,2,x,9;", ["a", "b", "c"])).toEqual(["a", "c", undefined, undefined]);
  expect(BleUtils.getTypeList("$BLUETOOTHTYPE;", ["a"])).toEqual(["a"]);
});

test("short records are filled with empty texts", () => {
  // The third field, 9, is dropped, and the lone `0` is no entry.
  expect(BleUtils.getBlueLink("$BLUETOOTHLINK,1^1^9^AA^3,0,0^2;")).toEqual([
    { enable: "1", type: "1", mac: "AA", status: "", data: "", vendor: "3" },
    { enable: "0", type: "2", mac: "", status: "", data: "", vendor: "" },
  ]);
  expect(BleUtils.getBlueInfo("$BLUETOOTHINFO,1~1~AA~1~1^20*2^5,0,1~2~BB~0~;")).toEqual([
    { enable: "1", type: "1", mac: "AA", status: "1", data: ["1^20", "2^5"] },
    { enable: "1", type: "2", mac: "BB", status: "0", data: "" },
  ]);
});

test.each([
  ["aa:bb:cc:dd:ee:0F", true],
  ["AABBCCDDEE0F", true],
  ["aa-bb-cc-dd-ee-ff", false],
  ["aabb:cc:dd:ee:ff", false],
  ["AABBCCDDEE0", false],
  ["AABBCCDDEE0F1", false],
  ["AABBCCDDEE0G", false],
  ["", false],
])("%s is an address: %s", (text, isValid) => expect(BleUtils.isValidMAC(text)).toBe(isValid));
