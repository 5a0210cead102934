/*
 * Checks the legacy frame codec against literal hex and against the newer parser. The serial
 * number belongs to the module and not to one codec, so the first test relies on running before
 * any other encoding here.
 */
import { expect, test } from "vitest";
import { parseMessage } from "../../protocol/recorder/frame.ts";
import { bytesToHex, stringToHexArray } from "../../protocol/recorder/hex.ts";
import { legacyFrames } from "./legacyFrame.ts";

const { pant, encodeHexMsg, decodeHexMsg } = legacyFrames();

test("frames are numbered through the whole process, in decimal digits", () => {
  // The count starts at 1000 and is raised before use: 1001 is read as 0x1001 and gives the bytes
  // 10 01. The second codec goes on with 10 02.
  expect(encodeHexMsg("$A", "8f04").slice(0, 7)).toEqual(["7E", "8f", "04", "00", "02", "10", "01"]);
  expect(legacyFrames().encodeHexMsg("$A", "8f06").slice(1, 7)).toEqual(["8f", "06", "00", "02", "10", "02"]);
  expect(JSON.parse(pant())).toEqual(["7E", "00", "02", "00", "00", "00", "02", "00", "7E"]);
});

test("a check code below 16 is one digit", () => {
  const frames = Array.from({ length: 500 }, (_, index) => encodeHexMsg(String.fromCharCode(0x4e00 + index), "8f04"));
  const checks = frames.map((frame) => frame.at(-2) ?? "");
  expect(checks.filter((check) => check.length === 1)).not.toEqual([]);
  // "01" and "02" may keep their zero: they are the second byte of an escaped check code, after
  // 7d.
  expect(checks.filter((check) => /^0./.test(check) && !["01", "02"].includes(check))).toEqual([]);
  for (const frame of frames) {
    const bytes = stringToHexArray(frame.map((text) => text.padStart(2, "0")).join(""));
    expect(parseMessage(bytes).messageID).toBe(0x8f04);
  }
});

test("any other kind asks for a live stream to the address", () => {
  const frame = encodeHexMsg("10.0.0.2", "9101").join("");
  // 08 is the length of the address, and 2713 is port 10003, which stands there twice.
  expect(frame).toContain(`08${bytesToHex(new TextEncoder().encode("10.0.0.2"))}27132713010100`);
});

test("decodes a text, and a picture that comes in pieces", () => {
  expect(decodeHexMsg("7e0f04000403e8244f4b3b007e")).toEqual({
    header: [15, 4],
    hexHeader: ["0f", "04"],
    hexHeaderStr: "0f04",
    data: { text: "$OK;", code: "0f04" },
  });
  // The announced length, 0x4000, is far from the 402 bytes of the picture, so the closing 7e is
  // what completes it. The escape 7d02 counts as one byte.
  const start = `7e0f06400003e8${"ff".repeat(100)}`;
  const middle = "00".repeat(300);
  expect(decodeHexMsg(start).data).toEqual({});
  expect(decodeHexMsg(middle).data).toEqual({});
  const { data } = decodeHexMsg("7d02aa03557e");
  expect(data).toMatchObject({ code: "0f06", channel: 3 });
  expect(atob((data as { image: string }).image)).toHaveLength(100 + 300 + 2);
});
