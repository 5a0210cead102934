import { closeSync, ftruncateSync, openSync, writeSync } from "node:fs";
import { readUnit } from "../../protocol/recorder/nalUnits.ts";
import {
  G711A,
  H264,
  H265,
  MAX_FRAME,
  readSound,
  type StreamFrame,
  TRANSPARENT,
} from "../../protocol/recorder/transfer.ts";
import { readVideoFormat, splitUnits, type VideoFormat } from "../../protocol/recorder/videoFormat.ts";
import { Timeline, USUAL_STEP } from "./timeline.ts";

const SOUND_RATE = 8000;
const SILENT_SAMPLE = 0xd5;
/** How far sound may come before and after its pictures until that is put right, in ms. */
const MOST_EARLY = 100;
const MOST_LATE = 1000;

interface Track {
  offsets: number[];
  sizes: number[];
}

interface Picture {
  isKey: boolean;
  units: Uint8Array[];
}

/** Writes a recorder's stream as a video file that every player opens. */
export class Mp4Writer {
  private readonly file: number;
  /** Where the next sample goes: the head comes last, as it tells how long they all are. */
  private position = HEAD_LENGTH;
  private format?: VideoFormat;
  readonly timeline = new Timeline();
  private readonly pictures: Track & { keys: number[] } = { offsets: [], sizes: [], keys: [] };
  private readonly sound: Track = { offsets: [], sizes: [] };
  private samples = 0;
  /** The last picture. It may go on: some recorders send each slice in a frame of its own, with sound between them. */
  private picture?: Picture;
  /** What has come without a picture, such as parameter sets: it belongs to the next one. */
  private readonly ahead: Uint8Array[] = [];
  /** In bytes: what has come since the last picture began. */
  private held = 0;

  constructor(path: string) {
    this.file = openSync(path, "wx");
  }

  /** In bytes. */
  get size(): number {
    return this.position;
  }

  add({ payloadType, dataType, timestamp, data }: StreamFrame) {
    if (payloadType === G711A) {
      if (this.format) this.addSound(readSound(data), this.timeline.timeOfSound(timestamp));
      return;
    }
    if (dataType === TRANSPARENT || (payloadType !== H264 && payloadType !== H265)) return;
    const isH265 = payloadType === H265;
    const units = splitUnits(data);
    const slice = units.map((unit) => readUnit(unit, isH265)).find(({ isSlice }) => isSlice);
    if (slice?.isFirst) {
      this.endPicture();
      this.format ??= readVideoFormat([...this.ahead, ...units], isH265);
      // Without its parameters no picture can be shown.
      if (this.format) {
        this.timeline.addPicture(timestamp);
        // For H.265 the kind of a frame is often unknown.
        this.picture = { isKey: dataType === 0 || slice.isEntry, units: [] };
      }
    }
    // No picture is larger: one that never ends would fill the memory.
    if (this.held < MAX_FRAME) for (const unit of units) this.ahead.push(unit);
    this.held += data.length;
    if (slice) for (const unit of this.ahead.splice(0)) this.picture?.units.push(unit);
  }

  /** False when the file shows nothing. */
  finish(): boolean {
    try {
      this.endPicture();
      if (!this.format) return false;
      // A sample that found no room is cut off.
      ftruncateSync(this.file, this.position);
      this.put(this.describe(this.format), this.position);
      this.put(Buffer.concat([fileType, u32([1]), text("mdat"), u64([this.position - fileType.length])]), 0);
      return true;
    } catch {
      // The disk is full.
      return false;
    } finally {
      closeSync(this.file);
    }
  }

  /** A player takes the samples one after another, so silence stands where the recorder sent none. */
  private addSound(samples: Uint8Array, time: number) {
    const missing = time - (this.samples * 1000) / SOUND_RATE;
    if (samples.length === 0 || missing < -MOST_LATE) return;
    const silence = Buffer.alloc(missing > MOST_EARLY ? Math.round((missing * SOUND_RATE) / 1000) : 0, SILENT_SAMPLE);
    this.write(this.sound, [silence, samples]);
    this.samples += silence.length + samples.length;
  }

  private endPicture() {
    const { picture } = this;
    this.picture = undefined;
    this.held = 0;
    if (!picture) return;
    this.write(
      this.pictures,
      picture.units.flatMap((unit) => [u32([unit.length]), unit]),
    );
    if (picture.isKey) this.pictures.keys.push(this.pictures.sizes.length);
  }

  private write(track: Track, parts: Uint8Array[]) {
    const sample = Buffer.concat(parts);
    this.put(sample, this.position);
    track.offsets.push(this.position);
    track.sizes.push(sample.length);
    this.position += sample.length;
  }

  /** A disk that is nearly full takes a part of the bytes without an error, and refuses only the rest. */
  private put(bytes: Uint8Array, position: number) {
    for (let written = 0; written < bytes.length; ) {
      written += writeSync(this.file, bytes, written, bytes.length - written, position + written);
    }
  }

  private describe(format: VideoFormat): Uint8Array {
    const { keys, sizes } = this.pictures;
    // A picture that found no room has a time, and no sample.
    const times = this.timeline.times.slice(0, sizes.length);
    const lengths = times.map((time, index) => (times[index + 1] ?? time + USUAL_STEP) - time);
    const duration = lengths.reduce((sum, length) => sum + length, 0);
    const video = track({
      number: 1,
      duration,
      units: { rate: 1000, count: duration },
      handler: "vide",
      size: [format.width, format.height],
      media: box("vmhd", u32([1, 0, 0])),
      entry: box(
        format.entry,
        u32([0, 1, 0, 0, 0, 0]),
        u16([format.width, format.height]),
        u32([0x480000, 0x480000, 0]),
        u16([1]),
        new Uint8Array(32),
        u16([24, 0xffff]),
        box(format.decoder, format.description),
      ),
      tables: [
        box("stts", u32([0, lengths.length]), u32(lengths.flatMap((length) => [1, length]))),
        box("stss", u32([0, keys.length]), u32(keys)),
        box("stsc", u32([0, 1, 1, 1, 1])),
        box("stsz", u32([0, 0, sizes.length]), u32(sizes)),
      ],
      offsets: this.pictures.offsets,
    });
    const { samples } = this;
    const sound = track({
      number: 2,
      duration: Math.round((samples / SOUND_RATE) * 1000),
      units: { rate: SOUND_RATE, count: samples },
      handler: "soun",
      size: [0, 0],
      media: box("smhd", u32([0, 0])),
      entry: box("alaw", u32([0, 1, 0, 0]), u16([1, 16]), u32([0, SOUND_RATE * 0x10000])),
      tables: [
        box("stts", u32([0, 1, samples, 1])),
        box(
          "stsc",
          u32([0, this.sound.sizes.length]),
          u32(this.sound.sizes.flatMap((size, index) => [index + 1, size, 1])),
        ),
        box("stsz", u32([0, 1, samples])),
      ],
      offsets: this.sound.offsets,
    });
    return box(
      "moov",
      box("mvhd", u32([0, 0, 0, 1000, duration, 0x10000, 0x1000000, 0, 0]), matrix, new Uint8Array(24), u32([3])),
      video,
      ...(samples > 0 ? [sound] : []),
    );
  }
}

function track(o: {
  number: number;
  /** ms */
  duration: number;
  /** What the tables count in. */
  units: { rate: number; count: number };
  handler: "vide" | "soun";
  size: [width: number, height: number];
  media: Uint8Array;
  entry: Uint8Array;
  tables: Uint8Array[];
  offsets: number[];
}): Uint8Array {
  const [width, height] = o.size;
  const volume = o.handler === "soun" ? 0x1000000 : 0;
  return box(
    "trak",
    box(
      "tkhd",
      u32([3, 0, 0, o.number, 0, o.duration, 0, 0, 0, volume]),
      matrix,
      u32([width * 0x10000, height * 0x10000]),
    ),
    box(
      "mdia",
      box("mdhd", u32([0, 0, 0, o.units.rate, o.units.count, 0x55c40000])),
      box("hdlr", u32([0, 0]), text(o.handler), u32([0, 0, 0]), text("\0")),
      box(
        "minf",
        o.media,
        box("dinf", box("dref", u32([0, 1]), box("url ", u32([1])))),
        box(
          "stbl",
          box("stsd", u32([0, 1]), o.entry),
          ...o.tables,
          box("co64", u32([0, o.offsets.length]), u64(o.offsets)),
        ),
      ),
    ),
  );
}

const text = (characters: string) => Buffer.from(characters, "latin1");

function u16(values: number[]): Uint8Array {
  return Buffer.from(values.flatMap((value) => [value >> 8, value & 0xff]));
}

function u32(values: number[]): Uint8Array {
  const bytes = Buffer.alloc(values.length * 4);
  for (const [index, value] of values.entries()) bytes.writeUInt32BE(value, index * 4);
  return bytes;
}

function u64(values: number[]): Uint8Array {
  return u32(values.flatMap((value) => [Math.floor(value / 2 ** 32), value % 2 ** 32]));
}

function box(type: string, ...content: Uint8Array[]): Uint8Array {
  const length = content.reduce((sum, part) => sum + part.length, 8);
  return Buffer.concat([u32([length]), text(type), ...content]);
}

const fileType = box("ftyp", text("isom"), u32([512]), text("isomiso2mp41"));
/** The file type, and the beginning of the box that holds the samples. */
const HEAD_LENGTH = fileType.length + 16;
/** Neither turned nor stretched. */
const matrix = u32([0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000]);
