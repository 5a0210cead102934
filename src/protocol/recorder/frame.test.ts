import { describe, expect, test } from "vitest";
import { FrameReader, packFrame, packFrames, packMessage, parseMessage } from "./frame.ts";
import { bytesToHex, stringToHexArray } from "./hex.ts";
import { MessageId } from "./requests.ts";

const hex = (text: string) => stringToHexArray(text.replaceAll(" ", ""));

test.each([
  ["a text query", 0x8f04, "41 42", "7e 8f 04 00 02 03 e8 41 42 61 7e"],
  ["an empty body", 0x8f08, "", "7e 8f 08 00 00 03 e8 6c 7e"],
  ["bytes to escape", 0x0f04, "7e 7d 02", "7e 0f 04 00 03 03 e8 7d 02 7d 01 02 e2 7e"],
  ["a check code to escape", 0x8f04, "00 1c", "7e 8f 04 00 02 03 e8 00 1c 7d 02 7e"],
])("packs and parses %s", (_, id, body, frame) => {
  expect(packMessage(id, hex(body), 1000)).toEqual(frame.split(" "));
  expect(parseMessage(hex(frame))).toMatchObject({ messageID: id, sequenceNumber: 1000, messageBody: hex(body) });
});

test("packs and parses a fragment", () => {
  const frame = packMessage(0x0f08, hex("41"), 7, true, 3, 2);
  expect(parseMessage(hex(frame.join("")))).toEqual({
    hexMessageID: "f08",
    messageID: 0x0f08,
    messageProperties: 0x8001,
    sequenceNumber: 7,
    messageBody: hex("41"),
    isFragmented: true,
    totalFragments: 3,
    fragmentNumber: 2,
    lastByte: 0x41,
  });
});

test("splits a long body into fragments", () => {
  const body = Uint8Array.from({ length: 70_000 }, (_, index) => index);
  const messages = new FrameReader().feed(Buffer.concat(packFrames(0x8f07, body)));
  expect(messages.map(({ fragmentNumber, totalFragments }) => [fragmentNumber, totalFragments])).toEqual([
    [1, 3],
    [2, 3],
    [3, 3],
  ]);
  expect(Buffer.concat(messages.map(({ messageBody }) => messageBody)).equals(body)).toBe(true);
  expect(packFrames(0x8f08, new Uint8Array())).toEqual([packFrame(0x8f08, new Uint8Array())]);
});

test("refuses a body that the length field can't tell", () => {
  expect(packFrame(1, new Uint8Array(0x7fff)).length).toBeGreaterThan(0x7fff);
  expect(() => packFrame(1, new Uint8Array(0x8000))).toThrow(RangeError);
});

test.each([
  [
    "bytes in front of the frame",
    "00 41 7e 03 00 00 01 00 01 00 03 7e",
    { hexMessageID: "300", messageBody: hex("00") },
  ],
  ["more bytes declared than sent", "7e 03 00 00 09 00 01 05 0e 7e", { messageBody: hex("05") }],
  ["fewer bytes declared than sent", "7e 03 00 00 01 00 01 05 06 00 7e", { messageBody: hex("05"), lastByte: 6 }],
  ["an unknown escape, dropped with its byte", "7e 03 00 00 01 00 01 7d 05 05 06 7e", { messageBody: hex("05") }],
])("parses a frame with %s", (_, bytes, message) => {
  expect(parseMessage(hex(bytes))).toMatchObject(message);
});

test.each([
  ["no delimiter", "01 02", "Start delimiter not found"],
  ["no end", "01 7e 02", "End delimiter not found"],
  ["a wrong check code", "7e 03 00 00 01 00 01 05 07 7e", "Invalid checksum"],
  ["nothing but a check code", "7e 00 7e", "Invalid checksum"],
])("tells %s", (_, bytes, error) => {
  expect(() => parseMessage(hex(bytes))).toThrow(error);
});

describe("FrameReader", () => {
  const frame = (id: number, text = "") => bytesToHex(packFrame(id, new TextEncoder().encode(text)));
  const ids = (reader: FrameReader, text: string) => reader.feed(hex(text)).map((message) => message.messageID);

  test.each([
    ["two frames at once", `${frame(1)} ${frame(2)}`, [1, 2]],
    ["one delimiter between two frames", `${frame(1)} ${frame(2).slice(2)}`, [1, 2]],
    ["a damaged frame in front", `7e 03 00 00 01 00 01 05 07 ${frame(2)}`, [2]],
    ["a damaged frame without its end", `7e 03 00 00 ${frame(2)}`, [2]],
    ["bytes in front", `03 00 ${frame(2)}`, [2]],
  ])("reads %s, whole and byte by byte", (_, text, expected) => {
    expect(ids(new FrameReader(), text)).toEqual(expected);
    const reader = new FrameReader();
    expect(Array.from(hex(text), (byte) => ids(reader, bytesToHex(Uint8Array.of(byte)))).flat()).toEqual(expected);
  });

  test("forgets the begun frame of an old link", () => {
    const reader = new FrameReader();
    reader.feed(hex(frame(1)).subarray(0, 5));
    reader.reset();
    expect(ids(reader, `05 06 ${frame(2)}`)).toEqual([2]);
  });

  test("messages outlive the buffer they came in", () => {
    const bytes = Buffer.from(packFrame(1, hex("01 7e 02")));
    const [message] = new FrameReader().feed(bytes);
    bytes.fill(0);
    expect(message?.messageBody).toEqual(hex("01 7e 02"));
  });

  test("10,000 damaged runs between good frames cost none of the frames that follow", () => {
    const random = seeded(7);
    const reader = new FrameReader();
    for (let run = 0; run < 10_000; run++) {
      const damage = Uint8Array.from({ length: random(200) }, () => (random(8) === 0 ? 0x7e - random(2) : random(256)));
      const good = packFrame(MessageId.TextReply, new TextEncoder().encode(`$RUN,${run};`));
      const bytes = new Uint8Array([...damage, ...good]);
      const cut = random(bytes.length);
      const messages = [...reader.feed(bytes.subarray(0, cut)), ...reader.feed(bytes.subarray(cut))];
      expect(new TextDecoder().decode(messages.at(-1)?.messageBody)).toBe(`$RUN,${run};`);
    }
  });

  test("a frame that never ends doesn't pile up", () => {
    const reader = new FrameReader();
    const noise = new Uint8Array(0x10000).fill(0x41);
    reader.feed(hex("7e"));
    const before = process.memoryUsage().arrayBuffers;
    for (let count = 0; count < 2000; count++) reader.feed(noise);
    expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(0x800000);
    expect(ids(reader, frame(2))).toEqual([2]);
  });
});

/** Whole numbers below a limit, the same ones in every run. */
function seeded(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 0x100000000) * below);
  };
}
