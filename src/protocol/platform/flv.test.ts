import { expect, onTestFinished, test, vi } from "vitest";
import type { WebSocket } from "ws";
import { sendFlv } from "../../sample/platform/video/flv.ts";
import { mainStream, subStream } from "../../sample/recorder/clip.ts";
import { G711A, H265 } from "../recorder/transfer.ts";
import { readVideoFormat, splitUnits } from "../recorder/videoFormat.ts";
import { FlvReader } from "./flv.ts";

test.each([
  ["H.264 by its number", subStream, false],
  ["H.265 by its number", mainStream, false],
  ["H.264 by its letters", subStream, true],
  ["H.265 by its letters", mainStream, true],
])("%s comes through, however the bytes are cut", (_, clip, isNamed) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const isH265 = clip.payloadType === H265;
  const [key = [], next = []] = clip.pictures.map(({ data }) => splitUnits(data));
  const description = readVideoFormat(key, isH265)?.description ?? new Uint8Array();
  // The parameter sets travel in the description alone.
  const pictures = [
    { units: key.slice(isH265 ? 3 : 2), isKey: true },
    { units: next, isKey: false },
  ];
  const sent: Buffer[] = [];
  const socket = { send: (bytes: Buffer) => sent.push(bytes), on() {}, once() {} } as unknown as WebSocket;
  sendFlv(socket, { isH265, isNamed, description, pictures, sound: Uint8Array.of(1, 2) });
  vi.advanceTimersByTime(40);

  const stream = Buffer.concat(sent);
  for (const size of [7, stream.length]) {
    const reader = new FlvReader();
    const packets = [];
    for (let at = 0; at < stream.length; at += size) packets.push(...reader.read(stream.subarray(at, at + size)));
    expect(packets.map(({ payloadType, isKey }) => [payloadType, isKey])).toEqual([
      [clip.payloadType, true],
      [G711A, false],
      [clip.payloadType, false],
      [G711A, false],
    ]);
    const bytes = (units: Uint8Array[]) => units.map((unit) => [...unit]);
    expect(packets.map(({ data }, index) => bytes(index % 2 ? [data] : splitUnits(data)))).toEqual(
      [key, [Uint8Array.of(1, 2)], next, [Uint8Array.of(1, 2)]].map(bytes),
    );
  }
});

test.each([
  ["H.264", subStream, 2],
  ["H.265", mainStream, 3],
])("parameter sets of %s in a tag of their own belong to the next picture", (_, clip, count) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const [key = [], next = []] = clip.pictures.map(({ data }) => splitUnits(data));
  const sent: Buffer[] = [];
  const socket = { send: (bytes: Buffer) => sent.push(bytes), on() {}, once() {} } as unknown as WebSocket;
  const pictures = [key.slice(0, count), key.slice(count), next].map((units, index) => ({ units, isKey: index === 0 }));
  sendFlv(socket, { isH265: clip.payloadType === H265, description: new Uint8Array(), pictures });
  vi.advanceTimersByTime(80);
  const packets = new FlvReader().read(Buffer.concat(sent));
  expect(packets.map(({ isKey, time, data }) => [isKey, time, splitUnits(data).length])).toEqual([
    [true, 40, key.length],
    [false, 80, next.length],
  ]);
});

test("a stream of another kind is refused", () => {
  expect(() => new FlvReader().read(Buffer.from("<html>Not found</html>"))).toThrow("no FLV");
});
