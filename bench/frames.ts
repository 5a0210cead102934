/*
 * Measures how fast `FrameReader` takes frames out of a byte stream, all in memory. A sample of 42
 * packed frames is repeated to at least `SIZE` bytes, cut at random places and fed to one reader
 * in order. Unless as many frames come out as were packed, the bench throws and gives no speed.
 */
import { FrameReader, packFrame } from "../src/protocol/recorder/frame.ts";
import { iconv } from "../src/protocol/recorder/gbk.ts";
import { MessageId } from "../src/protocol/recorder/requests.ts";
import { atLeast } from "./limits.ts";

const SIZE = 100e6;

/** Text replies, pictures and recording lists as they come over a recorder's link, cut where TCP might cut them. */
export async function benchFrames(): Promise<string[]> {
  const sounds = (length: number) => Uint8Array.from({ length }, () => Math.random() * 256);
  const frames = [
    ...Array.from({ length: 40 }, (_, index) =>
      packFrame(MessageId.TextReply, iconv.encode(`$BUS,京A${index},${"7,0,".repeat(index)};`)),
    ),
    packFrame(MessageId.ResourceList, sounds(6 + 28 * 100)),
    packFrame(MessageId.SnapshotReply, sounds(20_000)),
  ];
  const sample = Buffer.concat(frames);
  const rounds = Math.ceil(SIZE / sample.length);
  const stream = Buffer.concat(Array(rounds).fill(sample));
  const pieces: Uint8Array[] = [];
  // A piece has 1 to 65,536 bytes, so the loop moves on each time. The last `end` may lie past the
  // stream, where `subarray` stops at its end. The cutting is done before the clock starts.
  for (let start = 0, end = 0; start < stream.length; start = end) {
    end = start + 1 + Math.floor(Math.random() * 0x10000);
    pieces.push(stream.subarray(start, end));
  }

  const reader = new FrameReader();
  let count = 0;
  const began = performance.now();
  for (const piece of pieces) count += reader.feed(piece).length;
  const seconds = (performance.now() - began) / 1000;
  if (count !== frames.length * rounds) throw new Error(`${count} frames read, ${frames.length * rounds} sent`);

  const speed = Math.round(stream.length / 1e6 / seconds);
  return [`FrameReader: ${count} mixed frames, ${atLeast(speed, " MB/s", 100)}`];
}
