/*
 * Compares request bodies with bytes written out by hand and decodes them again, then checks the
 * text, hex and Base64 helpers that the requests rest on. Bodies are built directly, except in the
 * framing test, which parses a whole frame back.
 */
import { expect, test } from "vitest";
import { parseMessage } from "./frame.ts";
import { iconv } from "./gbk.ts";
import { bytesToHex, decimalArrayToBinaryString, decToHex, stringToHexArray } from "./hex.ts";
import { decode9101, decode9205, encode, encode9101, encode9205 } from "./requests.ts";

const hex = (text: string) => stringToHexArray(text.replaceAll(" ", ""));

test("builds a live-stream request", () => {
  const body = encode9101("192.168.161.4", 10026, 1, 1, 1);
  // 0d is the address's length, 13, which tells decode9101 where the port starts. 10026 is 0x272a
  // and stands there twice.
  expect(body).toEqual(hex("0d 3139322e3136382e3136312e34 272a 272a 01 01 01"));
  expect(decode9101(body)).toEqual({
    address: "192.168.161.4",
    port: 10026,
    channel: 1,
    dataType: 1,
    streamType: 1,
  });
});

test("builds a recording query", () => {
  const body = encode9205(1, "24-05-09-00-00-00", "24-05-09-23-59-59", 255, 0, 1, 0);
  // The alarm flag 255 leaves no trace: its eight bytes stay zero.
  expect(body).toEqual(hex("01 240509000000 240509235959 0000000000000000 00 01 00"));
  expect(decode9205(body)).toMatchObject({ channel: 1, endTime: "24-05-09-23-59-59", streamType: 1 });
  // Empty times become zeros instead of an error: 1 + 12 + 8 + 3 = 24 bytes.
  expect(encode9205(0, "", "", 0, 0, 0, 0)).toEqual(new Uint8Array(24));
  expect(() => encode9205(1, "24-05-09", "", 0, 0, 0, 0)).toThrow("Date must be in 'YY-MM-DD-HH-MM-SS' format");
});

test("frames texts as GBK and a recording query's bytes as they are", () => {
  const body = (request: Parameters<typeof encode>[0]) => parseMessage(hex(encode(request).join(""))).messageBody;
  expect(body({ code: 33536, text: "$BUS,京" })).toEqual(hex("24 42 55 53 2c be a9"));
  expect(body({ code: 37381, text: [1, 2, 3] })).toEqual(hex("01 02 03"));
});

test("GBK there and back; what it lacks becomes a question mark", () => {
  const text = "$WIFI,京A12345,Привет,～;";
  expect(iconv.decode(iconv.encode(text))).toBe(text);
  // The emoji is two UTF-16 units but gives one question mark.
  expect(iconv.decode(iconv.encode("ñ한😀!"))).toBe("???!");
});

test("hex text and Base64 of every byte", () => {
  // A Uint8Array keeps the index modulo 256, so every byte value occurs.
  const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index);
  const text = Buffer.from(bytes).toString("hex");
  expect(bytesToHex(bytes) === text).toBe(true);
  expect(Buffer.compare(stringToHexArray(text.toUpperCase()), bytes)).toBe(0);
  expect(decToHex([0, 10, 255, 4096])).toEqual(["00", "0a", "ff", "1000"]);
  expect(decimalArrayToBinaryString(bytes) === Buffer.from(bytes).toString("base64")).toBe(true);
});
