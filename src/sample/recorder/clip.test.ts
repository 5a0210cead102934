/*
 * Checks that streams of both codecs are cut at the bounds of pictures and that key pictures are
 * marked, on the bundled clips and on short hand-made units.
 */
import { expect, test } from "vitest";
import { H264, H265 } from "../../protocol/recorder/transfer.ts";
import recorded from "../clips/pictures.json";
import { cutPictures, mainStream, subStream } from "./clip.ts";

test("cuts the clips into the pictures that the encoders made", () => {
  expect(subStream.pictures.map(({ data }) => data.length)).toEqual(recorded["road.h264"].map(({ bytes }) => bytes));
  expect(subStream.pictures.map(({ isKey }) => isKey)).toEqual(recorded["road.h264"].map(({ key }) => key));
  expect(mainStream.pictures.map(({ isKey }) => isKey)).toEqual(recorded["road.h265"].map(({ key }) => key));
});

// Start codes of three and of four bytes are mixed, and the extra zero must go to the picture that
// it opens. In H.264 the byte after the unit's header tells slices apart: 88 has its top bit set
// and starts a picture, while 44 continues the one before.
test.each([
  ["H.264", H264, ["0000000167aa", "00000168bb", "0000016588cc", "0000016544dd"], ["000000014188ee"]],
  ["H.265", H265, ["000000014001aa", "0000014201bb", "0000012601ff", "00000126017f"], ["0000010201ff"]],
])("keeps the slices of a picture of %s together", (_, payloadType, first, second) => {
  const bytes = (units: string[]) => Buffer.from(units.join(""), "hex");
  const pictures = cutPictures(bytes([...first, ...second]), payloadType);
  expect(pictures.map(({ data, isKey }) => [Buffer.from(data).toString("hex"), isKey])).toEqual([
    [first.join(""), true],
    [second.join(""), false],
  ]);
});
