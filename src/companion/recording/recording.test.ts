import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import type { Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PassThrough } from "node:stream";
import { createFile, MP4BoxBuffer } from "mp4box";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { PlaybackRequest, Result } from "../../protocol/companion.ts";
import { G711A, PacketWriter } from "../../protocol/recorder/transfer.ts";
import { splitUnits } from "../../protocol/recorder/videoFormat.ts";
import { sizeText } from "../../protocol/size.ts";
import { mainStream, subStream } from "../../sample/recorder/clip.ts";
import { Files } from "../files.ts";
import { downloadRecording } from "./recording.ts";

/** How long a file can become. */
const disk = vi.hoisted(() => ({ room: Number.POSITIVE_INFINITY }));
vi.mock("node:fs", async (original) => {
  const fs = await original<typeof import("node:fs")>();
  // As a disk that fills up: it takes what fits and refuses the next write.
  const writeSync = (file: number, bytes: Uint8Array, from: number, length: number, at: number) => {
    if (at >= disk.room) throw new Error("ENOSPC");
    return fs.writeSync(file, bytes, from, Math.min(length, disk.room - at), at);
  };
  return { ...fs, writeSync };
});

const START = 1_700_000_000_000;
const TONE = 0x55;
let folder: string;

beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), "download-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
});

/** A download of 20 seconds, which are 500 pictures. */
function start(other: Partial<PlaybackRequest> = {}) {
  const request = { logicalChannel: 1, startTime: "24-05-09-12-30-00", endTime: "24-05-09-12-30-20", ...other };
  const ends: string[] = [];
  const progress: string[] = [];
  const report = ({ code, msg }: Result<"dowloadVideoFile">) => {
    if (code !== 200) ends.push("failed");
    else (Number(msg) >= 100 ? ends : progress).push(msg);
  };
  const socket = new PassThrough();
  downloadRecording(request as PlaybackRequest, new Files(folder), report)?.receive(socket as unknown as Socket);
  const writer = new PacketWriter();
  let sent = 0;

  const emit = (payloadType: number, dataType: number, timestamp: number, data: Uint8Array) =>
    socket.emit("data", Buffer.concat(writer.write({ channel: 1, payloadType, dataType, timestamp, data })));
  const send = (count: number, { shift = 0, soundShift = undefined as number | undefined, step = 40 } = {}) => {
    for (const last = sent + count; sent < last && !socket.destroyed; sent++) {
      const { data, isKey } = subStream.pictures[sent % 100] as (typeof subStream.pictures)[0];
      const stamp = START + sent * step;
      emit(subStream.payloadType, isKey ? 0 : 1, stamp + shift, data);
      if (soundShift !== undefined) emit(G711A, 3, stamp + soundShift, new Uint8Array(320).fill(TONE));
    }
  };
  return { ends, progress, socket, emit, send, close: () => socket.emit("close") };
}

const saved = () => readdirSync(join(folder, "MDVR", "video"));

function openSaved() {
  const [name = ""] = saved();
  const bytes = readFileSync(join(folder, "MDVR", "video", name));
  const file = createFile();
  file.appendBuffer(MP4BoxBuffer.fromArrayBuffer(new Uint8Array(bytes).buffer, 0));
  return { bytes, file };
}

/** The seconds of each track of the saved file, and where in its sound the first tone lies. */
function readSaved() {
  const { bytes, file } = openSaved();
  const { tracks } = file.getInfo();
  const tone = tracks[1] && file.getTrackSamplesInfo(2).findIndex(({ offset }) => bytes[offset] === TONE) / 8000;
  return { seconds: tracks.map(({ duration, timescale }) => duration / timescale), tone };
}

test.each([
  ["years forward", 2 ** 40],
  ["back to zero", -START],
])("the file stays whole, its sound with it, when the time stamps jump %s", (_, shift) => {
  const { send, close, ends } = start();
  send(200, { soundShift: 0 });
  send(300, { shift, soundShift: shift });
  close();
  expect(ends).toEqual(["100"]);
  expect(readSaved().seconds).toEqual([20, 20]);
});

test.each([
  ["H.264", subStream, [0x41, 0x40, 1]],
  ["H.265", mainStream, [0x02, 0x01, 0x40]],
])("a picture of %s is one sample, though each of its units comes in a frame of its own", (_, clip, secondSlice) => {
  const { emit, close } = start();
  const pictures = clip.pictures.map(({ data, isKey }) => ({ isKey, units: [...splitUnits(data), secondSlice] }));
  for (const [index, { units }] of pictures.entries()) {
    for (const unit of units) {
      if (unit === secondSlice) emit(G711A, 3, START + index * 40, new Uint8Array(320).fill(TONE));
      // A recorder that doesn't tell the kind of a frame.
      emit(clip.payloadType, 15, START + index * 40, Uint8Array.of(0, 0, 1, ...unit));
    }
  }
  emit(clip.payloadType, 15, START + 4000, Uint8Array.of(0, 0, 1, ...(pictures[0]?.units[0] ?? [])));
  close();
  const samples = openSaved().file.getTrackSamplesInfo(1);
  expect(samples.map(({ size, duration, is_sync }) => ({ size, duration, is_sync }))).toEqual(
    pictures.map(({ isKey, units }) => ({
      size: units.reduce((sum, { length }) => sum + 4 + length, 0),
      duration: 40,
      is_sync: isKey,
    })),
  );
  expect(readSaved()).toEqual({ seconds: [4, 4], tone: 0 });
});

test("a recording that ends before it begins is kept whole, and its size tells how much has come", () => {
  const clipSize = subStream.pictures.reduce((sum, { data }) => sum + data.length, 0);
  const { send, close, ends, progress } = start({ endTime: "24-05-09-11-31-00", fileSize: sizeText(clipSize * 20) });
  send(1000);
  vi.advanceTimersByTime(1000);
  send(1000);
  expect([ends, progress]).toEqual([[], ["0", "50"]]);
  close();
  expect([ends, saved(), readSaved().seconds]).toEqual([["101"], ["CH1 2024-05-09-12-30-00 incomplete.mp4"], [80]]);
});

test("a gap between two recordings counts as time that has passed", () => {
  const { send, close, ends } = start();
  send(100);
  send(200, { shift: 8000 });
  close();
  expect([ends, readSaved().seconds]).toEqual([["100"], [12]]);
});

test.each([
  ["the pictures' clock", 0],
  ["a clock of its own", -START],
])("sound that starts late or pauses stays with its pictures, by %s", (_, soundShift) => {
  const { send, close } = start();
  send(125);
  send(125, { soundShift });
  send(125);
  send(125, { soundShift });
  close();
  expect(readSaved()).toEqual({ seconds: [20, 20], tone: 5 });
});

test("a download waits 25 s for a silent recorder, but not for one that has sent everything", () => {
  const broken = start();
  vi.advanceTimersByTime(24_999);
  broken.send(100);
  vi.advanceTimersByTime(24_999);
  expect(broken.ends).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([broken.ends, readSaved().seconds]).toEqual([["101"], [4]]);

  const silent = start();
  vi.advanceTimersByTime(25_000);
  expect([silent.ends, saved().length]).toEqual([["failed"], 1]);

  const whole = start();
  whole.send(500);
  vi.advanceTimersByTime(5000);
  expect(whole.ends).toEqual(["100"]);
});

test.each([
  ["go on", 40],
  ["stand still", 0],
])("a download that runs on past its time is ended, when its time stamps %s", (_, step) => {
  const { send, socket, ends } = start();
  send(40_000, { step });
  expect([ends, socket.destroyed]).toEqual([["100"], true]);
});

// Windows lets nobody remove a folder while a file in it is open.
test.skipIf(process.platform === "win32")("a download without its folder fails and says so", () => {
  const { send, close, ends } = start();
  send(500);
  rmSync(folder, { recursive: true });
  writeFileSync(folder, "");
  close();
  expect(ends).toEqual(["failed"]);
  expect(start().ends).toEqual(["failed"]);
});

test("a full disk leaves a file that plays, or none and a failure", () => {
  onTestFinished(() => {
    disk.room = Number.POSITIVE_INFINITY;
  });
  const download = (room: number) => {
    disk.room = room;
    const { send, close, ends } = start();
    send(500);
    close();
    return ends;
  };
  expect(download(Number.POSITIVE_INFINITY)).toEqual(["100"]);
  const [name = ""] = saved();
  const { size } = statSync(join(folder, "MDVR", "video", name));
  for (const room of [size - 1, size - 3000, size / 2, 20]) expect(download(Math.floor(room))).toEqual(["failed"]);
  expect(saved()).toEqual([name]);
  expect(download(size)).toEqual(["100"]);
  expect(readSaved().seconds).toEqual([20]);
});
