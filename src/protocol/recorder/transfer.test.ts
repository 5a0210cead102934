/*
 * Writes frames with PacketWriter, in places damages or reorders the packets, and reads them back
 * with PacketReader. Both keep state between calls, the writer its sequence number and last
 * timestamps, the reader its unfinished bytes and parts, so the tests make new ones where they
 * need a fresh start. The playback request is checked apart from them.
 */
import { expect, test } from "vitest";
import { decode9201, encode9201, PacketReader, PacketWriter, type StreamFrame } from "./transfer.ts";

/**
 * The bytes depend on index and length, so frames of different lengths also differ in content.
 */
const picture = (length: number, timestamp = 0, dataType = 1): StreamFrame => ({
  channel: 2,
  payloadType: 98,
  dataType,
  timestamp,
  data: Uint8Array.from({ length }, (_, index) => index * 7 + length),
});
const sound: StreamFrame = {
  channel: 2,
  payloadType: 6,
  dataType: 3,
  timestamp: 40,
  data: new Uint8Array(320).fill(5),
};
const lengths = (frames: StreamFrame[]) => frames.map((frame) => frame.data.length);

test("packets carry the standard's header", () => {
  const writer = new PacketWriter();
  writer.write(picture(1, 1000, 0));
  const [first, last] = writer.write(picture(951, 1040));
  // The frame before took sequence number 0. 1040 is 0x410, and both intervals are 40 ms, 0x28.
  // 0x11 is data type 1 with the first part, and 0x03b6 is 950 bytes.
  expect(Buffer.from(first?.subarray(0, 30) ?? []).toString("hex")).toBe(
    "30316364" + "81" + "62" + "0001" + "000000000000" + "02" + "11" + "0000000000000410" + "0028" + "0028" + "03b6",
  );
  // The last packet sets the top bit beside the payload type: 0x80 | 0x62 is 0xe2.
  expect(Buffer.from(last?.subarray(4, 16) ?? []).toString("hex")).toBe(
    "81" + "e2" + "0002" + "000000000000" + "02" + "12",
  );
});

test("packets join to the same frames, whole and byte by byte", () => {
  const frames = [picture(5000, 0, 0), sound, picture(950, 40), picture(951, 80), picture(0, 120)];
  const writer = new PacketWriter();
  const packets = frames.flatMap((frame) => writer.write(frame));
  // 5000 bytes make five packets of 950 and one of 250. Sound has a header of 26 bytes, not 30, so
  // its 320 show as 316. An empty frame still gets a packet.
  expect(packets.map((packet) => packet.length - 30)).toEqual([950, 950, 950, 950, 950, 250, 316, 950, 950, 1, 0]);
  const stream = Buffer.concat(packets);
  expect(new PacketReader().feed(stream)).toEqual(frames);
  const reader = new PacketReader();
  expect(Array.from(stream, (byte) => reader.feed(Uint8Array.of(byte))).flat()).toEqual(frames);
});

test("sound between the parts of a picture harms neither", () => {
  const [first, last] = new PacketWriter().write(picture(1500));
  const [whole] = new PacketWriter().write(sound);
  const stream = [first, whole, last].map((packet) => packet ?? new Uint8Array());
  // The sound comes out first, as the picture is complete only with its last part.
  expect(lengths(new PacketReader().feed(Buffer.concat(stream)))).toEqual([320, 1500]);
});

test.each<[string, (packets: Uint8Array[]) => void]>([
  ["noise between packets", (packets) => packets.splice(2, 0, Uint8Array.of(0x30, 0x31, 9))],
  ["a lost packet", (packets) => packets.splice(1, 1)],
  ["a lost mark", (packets) => packets[1]?.set([0], 0)],
  ["a length that reaches too far", (packets) => packets[1]?.set([4, 200], 28)],
  ["a length that is too short", (packets) => packets[1]?.set([0, 200], 28)],
])("%s costs only the frame it hits", (_, damage) => {
  const writer = new PacketWriter();
  // The middle picture fills packets 1 to 3, so the damage falls on it alone. Once its first part
  // is dropped, the later ones find nothing to join and are ignored.
  const packets = [picture(100), picture(2000), picture(300)].flatMap((frame) => writer.write(frame));
  damage(packets);
  expect(lengths(new PacketReader().feed(Buffer.concat(packets)))).toEqual([100, 300]);
});

test("a playback request comes back as it was", () => {
  const request = {
    serverIP: "192.168.161.4",
    tcpPort: 9001,
    udpPort: 9001,
    logicalChannel: 1,
    avType: 0,
    streamType: 2,
    storageType: 0,
    playbackMode: 0,
    playbackSpeed: 255,
    startTime: "24-05-09-13-07-00",
    endTime: "24-05-09-13-39-59",
  };
  const body = encode9201(request);
  // The address takes 1 + 13 bytes, so the ports start at 14; 9001 is 0x2329.
  expect(Buffer.from(body.subarray(14)).toString("hex")).toBe(
    "2329" + "2329" + "010002000" + "0ff" + "240509130700" + "240509133959",
  );
  expect(decode9201(body)).toEqual(request);
});

test("a frame of endless empty parts is given up", () => {
  const [first, middle, last] = new PacketWriter().write(picture(2000)) as [Uint8Array, Uint8Array, Uint8Array];
  // Bytes 28 and 29 hold the body's length, here 0. Such parts never raise the frame's size, so
  // only the limit of 0x4000 parts, 16384, stops them: 10 pass, 20,000 don't.
  const empty = Uint8Array.of(...middle.subarray(0, 28), 0, 0);
  const read = (count: number) => new PacketReader().feed(Buffer.concat([first, ...Array(count).fill(empty), last]));
  expect([read(10).length, read(20_000).length]).toEqual([1, 0]);
});
