/*
 * Checks the live view's pure helpers with literal replies and hex frames, with no page or socket.
 * Replies become channel lists and then groups of four, while frames are judged against a slot
 * that keeps the state of its wait between calls.
 */
import { expect, test } from "vitest";
import { stringToHexArray } from "../../protocol/recorder/hex.ts";
import { mergeChannels, newSlot, readCameraChannels, readChannelCount } from "./channels.ts";
import { groupArray } from "./groups.ts";
import { isRecording } from "./recordingMark.ts";
import { passesWait } from "./startPoint.ts";

// A valid total pads the list: 4 with cameras 1 and 3 gives 1 to 4. A total of 65 is over the
// limit of 64 and pads nothing, and "x" is dropped as no number. For `$GETCHNNUM`, 4 own channels
// and three more fields give 7.
test.each([
  ["$CAMERAMODE,4,1#3:1,3#0:1;", [1, 2, 3, 4]],
  ["$CAMERAMODE,0,5#1,2#1;", [2, 5]],
  ["$CAMERAMODE,65,2#1,x#1,5#1;", [2, 5]],
  ["$CAMERAMODE,0;", []],
  ["$GETCHNNUM,4,a,b,c;", [1, 2, 3, 4, 5, 6, 7]],
  ["$GETCHNNUM,-3,a;", [1]],
  ["$GETCHNNUM,4000000000,a;", Array.from({ length: 64 }, (_, index) => index + 1)],
])("the channels of %s", (text, channels) => {
  const reply = readCameraChannels(text) ?? readChannelCount(text);
  expect(reply && mergeChannels([], reply)).toEqual(channels);
});

// NAL units decide where there are any; "aabbccdd" has none, so the kind decides. Parameter sets
// pass without ending the wait.
test.each([
  ["0000000165aa", 98, 1, "starts"],
  ["0000016742000000016800", 98, 0, "passes"],
  ["00000001670000000141aa", 98, 0, "is dropped"],
  ["0000000141aa", 98, 0, "is dropped"],
  ["000000012601", 99, 1, "starts"],
  ["0000000140010000012a01", 99, 1, "starts"],
  ["000000014401", 99, -1, "passes"],
  ["000000010201", 99, -1, "is dropped"],
  ["000000014e01", 99, -1, "is dropped"],
  ["aabbccdd", 98, undefined, "starts"],
  ["aabbccdd", 98, 1, "is dropped"],
  ["0000000165aa", 6, 3, "is dropped"],
])("while a window waits, %s of type %i and kind %s %s", (hex, type, kind, fate) => {
  const slot = newSlot(1, true);
  expect(passesWait(slot, stringToHexArray(hex), type, kind, 1000)).toBe(fate !== "is dropped");
  expect(slot.waitingIFrame).toBe(fate !== "starts");
});

test("the wait for a start point ends three seconds after its first frame", () => {
  const slot = newSlot(1, true);
  const passes = (now: number) => passesWait(slot, stringToHexArray("0000000141aa"), 98, 1, now);
  // The calls share one slot, so their order matters: 7999 is 2999 ms after the first frame, 8000
  // is 3000.
  expect([5000, 7999, 8000].map(passes)).toEqual([false, false, true]);
});

test("disks that record", () => {
  const replies = ["$DISKSTATUS,SD1*11,HDD*10*500;", "$DISKSTATUS,SD1*9;", "$DISKSTATUS,SD1*11,10;"];
  expect(replies.map(isRecording)).toEqual([true, true, false]);
});

test("groups are filled from the last channel of the reply", () => {
  // The filler counts on from 2, the last entry, even though 3 is already there.
  expect(groupArray([3, 1, 2]).map(({ ch }) => ch)).toEqual([3, 1, 2, 3]);
  expect(groupArray([1, 2, 3, 4, 5, 9]).slice(4)).toEqual([5, 9, 10, 11].map((ch) => ({ ch, flag: 1 })));
});
