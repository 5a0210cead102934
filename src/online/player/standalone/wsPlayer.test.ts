// @vitest-environment happy-dom
import { createFile } from "mp4box";
import { expect, test, vi } from "vitest";
import { fakeSockets } from "../../../../test/fakeSocket.ts";
import { wsPlayer } from "./wsPlayer.ts";

/**
 * The record's second to fourth bytes, 0x64, 0 and 0x1e, come back in the codec string avc1.64001e
 * that the first test expects, so the two have to change together.
 */
function initialisationSegment() {
  const file = createFile();
  file.addTrack({ type: "avc1", avcDecoderConfigRecord: Uint8Array.of(1, 0x64, 0, 0x1e, 0xff, 0xe0, 0).buffer });
  return new Uint8Array(file.getBuffer().buffer);
}
const segment = initialisationSegment();

/** A player that has got its first message, and a media source that the test opens. */
function open(first: Uint8Array = segment) {
  // `updating` is a plain field that tests set by hand, and `updateend` comes only when a test
  // dispatches it. A fake append therefore never finishes by itself.
  const sockets = fakeSockets();
  const buffer = Object.assign(new EventTarget(), { updating: false, appendBuffer: vi.fn(), remove: vi.fn() });
  const source = Object.assign(new EventTarget(), { addSourceBuffer: vi.fn(() => buffer) });
  // `new MediaSource()` in the player has to give this very object, so the construct trap returns
  // it.
  vi.stubGlobal("MediaSource", new Proxy(Object, { construct: () => source }));
  vi.spyOn(URL, "createObjectURL").mockReturnValue("blob:stream");
  const video = { currentTime: 0 };
  vi.spyOn(document, "getElementById").mockReturnValue(video as HTMLVideoElement);
  const player = new wsPlayer("video", "ws://media/live");
  player.open();
  sockets[0]?.deliver(first);
  return { player, sockets, buffer, source, video, start: () => source.dispatchEvent(new Event("sourceopen")) };
}

// The segment and 1 arrive before the source is open. Opening appends nothing by itself; message 2
// takes the whole queue with it. 3 and 4 wait while the buffer is updating, and 5 carries them
// along.
test("messages wait for the source buffer and go in joined, in their order", () => {
  const { sockets, buffer, source, start } = open();
  const deliver = (...bytes: number[]) => bytes.map((byte) => sockets[0]?.deliver(Uint8Array.of(byte)));
  deliver(1);
  start();
  expect(source.addSourceBuffer).toHaveBeenCalledWith('video/mp4; codecs="avc1.64001e"');
  deliver(2);
  buffer.updating = true;
  deliver(3, 4);
  buffer.updating = false;
  deliver(5);
  expect(buffer.appendBuffer.mock.calls).toEqual([[Uint8Array.of(...segment, 1, 2)], [Uint8Array.of(3, 4, 5)]]);
});

// In the first row the position has moved from 0 to 21 and lags 14 s, so it jumps to 35, and 0 to
// 35 - 3 = 32 goes. In the second, 11.5 s lie behind the position, so 0 to 8.5 goes. In the third
// the position never moved, so the 8 s lag is left alone. In the fourth, 8 is past the newest
// range and goes to its start, and the older range is removed.
test.each([
  { ranges: [20, 35], position: 21, seeks: 35, removed: [[0, 32]] },
  { ranges: [0, 12], position: 11.5, seeks: 11.5, removed: [[0, 8.5]] },
  { ranges: [0, 8], position: 0, seeks: 0, removed: [] },
  { ranges: [0, 2, 5, 7], position: 8, seeks: 5, removed: [[0, 2]] },
])("at $position in $ranges it goes to $seeks and removes $removed", ({ ranges, position, seeks, removed }) => {
  const { buffer, video, start } = open();
  start();
  const buffered = {
    length: ranges.length / 2,
    start: (n: number) => ranges[2 * n],
    end: (n: number) => ranges[2 * n + 1],
  };
  Object.assign(video, { currentTime: position, buffered });
  buffer.dispatchEvent(new Event("updateend"));
  expect([video.currentTime, buffer.remove.mock.calls]).toEqual([seeks, removed]);
});

test("a second open leaves nothing of the first stream", () => {
  const { player, sockets } = open();
  player.open();
  sockets[0]?.deliver(Uint8Array.of(1));
  expect([sockets[0]?.isClosed, player.frameQueue]).toEqual([true, []]);
});

// The type is read before the message is queued, which is why the queue stays empty.
test("a stream that is no MP4 is closed", () => {
  const { player, sockets } = open(Uint8Array.of(1, 2, 3));
  expect([sockets[0]?.isClosed, player.frameQueue]).toEqual([true, []]);
});
