/*
 * Runs whole key frames, written as hex text, through `splitUnits` and `readVideoFormat` and
 * compares the picture size that comes out. Undefined is the expected result where parameters are
 * cut off or absent.
 */
import { expect, test } from "vitest";
import { stringToHexArray } from "./hex.ts";
import { readVideoFormat, splitUnits } from "./videoFormat.ts";

const interlaced = "000000016764 0028acd94078044fde0220000003002000000643e2c5b2c0 0000000168fba3cb3002c0";
/**
 * The width field holds 43, so 43 + 1 = 44 blocks of 16 give 704; the height field holds 35,
 * giving 36 * 16 = 576.
 */
const baseline = "00000001 6742c01ed900b0126c0440000003004000000c83c58b92 000001 68cb83cb20 00000001 6588";
const h265 =
  "0000000140010c01ffff016000000300900000030000030078959809" +
  "00000001420101016000000300900000030000030078a003c08010e596566924caf0168080000003008000000c84" +
  "000000014401c172b46240";

test.each([
  ["H.264, interlaced and cropped", interlaced, false, [1920, 1080]],
  ["H.264, baseline", baseline, false, [704, 576]],
  ["H.265, cropped", h265, true, [1920, 1080]],
  ["H.264, cut off where a list begins", "00000001 6742c01ed3 00000001 68cb83cb20", false, undefined],
  ["a picture without parameters", "00000001 6588", false, undefined],
])("%s", (_, stream, isH265, size) => {
  const units = splitUnits(stringToHexArray(stream.replaceAll(" ", "")));
  const format = readVideoFormat(units, isH265);
  expect(format && [format.width, format.height]).toEqual(size);
});
