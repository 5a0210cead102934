/*
 * Checks how requests to a media server are framed, how its frames are read, and which socket
 * address two address texts give.
 */
import { expect, test } from "vitest";
import { bytesToHex, stringToHexArray } from "../recorder/hex.ts";
import { getBodyVideo, mediaAddress, setBodyQLMediaServer } from "./media.ts";

test("a request carries its zeros", () => {
  const request = { strDeviceID: "D1", nChn: 1, nStream: 5, userData: 0, RecvDataType: 0 };
  expect(bytesToHex(setBodyQLMediaServer(0, request))).toBe("000000000000000c000000000a0244311001180520002800");
});

// The second row announces a length of 0, yet its five bytes are read; the fourth claims nine
// characters and has none, so decoding throws and `nType` is -1.
test.each([
  ["000075310000000000000000", { nType: 0, StreamData: "" }],
  ["0000753400000000000000002203414243", { nType: 0, StreamData: "ABC" }],
  ["000000c80000000000000000", { nType: -1 }],
  ["0000753100000000000000002209", { nType: -1 }],
  ["0000", { nType: -1 }],
])("the media record of %s", (hex, record) => {
  expect(getBodyVideo(stringToHexArray(hex))).toMatchObject(record);
});

// An empty host is refused before 8365 is looked for, so the last row has no address.
test.each([
  ["fleet:8335", "fleet:8365", "wss://fleet:8366/ws"],
  ["fleet:1335", "fleet:10211", "ws://fleet:1335/ws"],
  ["fleet", "fleet", undefined],
  ["", "8365", undefined],
])("the media server %s beside %s", (videoUrl, tested, address) => {
  expect(mediaAddress(videoUrl, tested)).toBe(address);
});
