/*
 * Turns the start of a video stream into the size and decoder description that an MP4 file needs.
 * `splitUnits` cuts the key frame up, and `readVideoFormat` picks out the parameter sets and hands
 * them to the reader for H.264 or H.265. Both readers walk the sequence set through a `BitReader`,
 * whose position moves on with each call, so fields must be read or skipped exactly in stream
 * order. A read past the end throws, which `readVideoFormat` turns into undefined.
 */
import { unitStarts, unitType } from "./nalUnits.ts";

/** What a player must know before the first picture: read from the parameter sets that a key frame brings along. */
export interface VideoFormat {
  width: number;
  height: number;
  /** The kind of the MP4 file's sample entry, and the box that describes the decoder. */
  entry: "avc1" | "hvc1";
  decoder: "avcC" | "hvcC";
  description: Uint8Array;
}

/**
 * The order counts: the readers take the sets by index, and `readH265` derives each type number
 * from it as 32 + index.
 */
const H264_PARAMETERS = [7, 8];
const H265_PARAMETERS = [32, 33, 34];

/** Cuts an Annex-B picture into its units, without start codes. */
export function splitUnits(picture: Uint8Array): Uint8Array[] {
  const units: Uint8Array[] = [];
  let start = -1;
  for (const next of unitStarts(picture)) {
    // A start code may have four bytes, 0 0 0 1. Only three are subtracted, so its first zero ends
    // up behind the unit before and is trimmed there.
    if (start >= 0) units.push(withoutTrailingZeros(picture.subarray(start, next - 3)));
    start = next;
  }
  if (start >= 0) units.push(picture.subarray(start));
  return units.filter((unit) => unit.length > 0);
}

function withoutTrailingZeros(unit: Uint8Array): Uint8Array {
  let end = unit.length;
  while (end > 0 && unit[end - 1] === 0) end--;
  return unit.subarray(0, end);
}

/** Nothing while a parameter set is missing or damaged. */
export function readVideoFormat(units: Uint8Array[], isH265: boolean): VideoFormat | undefined {
  const parameters = isH265 ? H265_PARAMETERS : H264_PARAMETERS;
  // The first unit of a type wins; repeated sets are ignored.
  const sets = parameters.map((type) => units.find((unit) => unitType(unit, isH265) === type));
  if (!sets.every((set) => set !== undefined)) return undefined;
  try {
    return isH265 ? readH265(sets) : readH264(sets);
  } catch {
    return undefined;
  }
}

function readH264([sequence, picture]: Uint8Array[]): VideoFormat | undefined {
  if (!sequence || !picture) return undefined;
  const bits = new BitReader(sequence.subarray(1));
  const profile = bits.read(8);
  bits.skip(16);
  bits.golomb();
  let chroma = 1;
  // Depths count from 8 bits, so 0 means 8. With chroma 1, which is 4:2:0, these defaults stand
  // when the profile carries no such fields.
  let depths = [0, 0];
  const isHigh = [100, 110, 122, 244].includes(profile);
  if (isHigh) {
    chroma = bits.golomb();
    if (chroma === 3) bits.skip(1);
    depths = [bits.golomb(), bits.golomb()];
    bits.skip(1);
    if (bits.read(1))
      for (let list = 0; list < (chroma === 3 ? 12 : 8); list++) skipScalingList(bits, list < 6 ? 16 : 64);
  }
  bits.golomb();
  const order = bits.golomb();
  // Which fields follow depends on this type. One field too few or too many would shift all later
  // ones, the size included.
  if (order === 0) bits.golomb();
  if (order === 1) {
    bits.skip(1);
    bits.golomb();
    bits.golomb();
    for (let count = bits.golomb(); count > 0; count--) bits.golomb();
  }
  bits.golomb();
  bits.skip(1);
  const columns = bits.golomb() + 1;
  const rows = bits.golomb() + 1;
  // 0 means that the picture may be coded as two fields, and rows then count for half the height:
  // 34 rows give 34 * 2 * 16 = 1088. A bottom crop of 2 takes off 2 * 2 * 2 = 8, leaving 1080.
  const fields = bits.read(1) ? 1 : 2;
  bits.skip(fields === 2 ? 2 : 1);
  const [left, right, top, bottom] = readCrop(bits);
  return {
    width: columns * 16 - (left + right) * (chroma === 1 || chroma === 2 ? 2 : 1),
    height: rows * fields * 16 - (top + bottom) * (chroma === 1 ? 2 : 1) * fields,
    entry: "avc1",
    decoder: "avcC",
    description: Uint8Array.from([
      1,
      ...sequence.subarray(1, 4),
      0xff,
      0xe1,
      ...withLength(sequence),
      1,
      ...withLength(picture),
      ...(isHigh ? [0xfc | chroma, ...depths.map((depth) => 0xf8 | depth), 0] : []),
    ]),
  };
}

/**
 * The values aren't needed, but they decide the length: once `next` becomes 0, the rest of the
 * list repeats `last` and has no bits in the stream.
 */
function skipScalingList(bits: BitReader, size: number) {
  if (!bits.read(1)) return;
  for (let index = 0, last = 8, next = 8; index < size; index++) {
    if (next !== 0) next = (last + bits.signedGolomb()) & 0xff;
    if (next !== 0) last = next;
  }
}

function readH265(sets: Uint8Array[]): VideoFormat | undefined {
  const sequence = sets[1];
  if (!sequence) return undefined;
  const bits = new BitReader(sequence.subarray(2));
  bits.skip(4);
  const subLayers = bits.read(3);
  bits.skip(1);
  const profile = Array.from({ length: 12 }, () => bits.read(8));
  const present = Array.from({ length: subLayers }, () => [bits.read(1), bits.read(1)]);
  // The flag pairs are padded to eight: with 2 sub-layers, 2 * (8 - 2) = 12 bits follow the 4
  // already read.
  if (subLayers > 0) bits.skip(2 * (8 - subLayers));
  for (const [hasProfile, hasLevel] of present) bits.skip((hasProfile ? 88 : 0) + (hasLevel ? 8 : 0));
  bits.golomb();
  const chroma = bits.golomb();
  if (chroma === 3) bits.skip(1);
  // Unlike in H.264, the size is given in pixels, not in blocks.
  const codedWidth = bits.golomb();
  const codedHeight = bits.golomb();
  const [left, right, top, bottom] = readCrop(bits);
  const depths = [bits.golomb(), bits.golomb()];
  return {
    width: codedWidth - (left + right) * (chroma === 1 || chroma === 2 ? 2 : 1),
    height: codedHeight - (top + bottom) * (chroma === 1 ? 2 : 1),
    entry: "hvc1",
    decoder: "hvcC",
    description: Uint8Array.from([
      1,
      ...profile,
      ...[0xf0, 0, 0xfc, 0xfc | chroma, ...depths.map((depth) => 0xf8 | depth), 0, 0],
      ((subLayers + 1) << 3) | 0x07,
      sets.length,
      ...sets.flatMap((set, index) => [0x80 | (32 + index), 0, 1, ...withLength(set)]),
    ]),
  };
}

function readCrop(bits: BitReader): [number, number, number, number] {
  return bits.read(1) ? [bits.golomb(), bits.golomb(), bits.golomb(), bits.golomb()] : [0, 0, 0, 0];
}

/**
 * The length takes two bytes, the high one first: 300 becomes 1, 44.
 */
const withLength = (unit: Uint8Array) => [unit.length >> 8, unit.length & 0xff, ...unit];

class BitReader {
  private readonly bytes: Uint8Array;
  private position = 0;

  constructor(unit: Uint8Array) {
    // A 3 behind two zeros only keeps a start code from appearing.
    this.bytes = unit.filter((byte, index) => byte !== 3 || unit[index - 1] !== 0 || unit[index - 2] !== 0);
  }

  read(count: number): number {
    if (this.position + count > this.bytes.length * 8) throw new RangeError("A parameter set is cut off");
    let value = 0;
    for (let bit = 0; bit < count; bit++, this.position++) {
      // Doubling instead of shifting keeps a value of 32 bits from turning negative.
      value = value * 2 + (((this.bytes[this.position >> 3] as number) >> (7 - (this.position & 7))) & 1);
    }
    return value;
  }

  /**
   * Doesn't check the end; the next `read` throws if this went beyond it.
   */
  skip(count: number) {
    this.position += count;
  }

  /**
   * Counts the zeros before the first 1, then reads as many bits behind it: 00101 has two zeros,
   * so 2 ** 2 - 1 + 1 = 4.
   */
  golomb(): number {
    let zeros = 0;
    while (zeros < 32 && this.read(1) === 0) zeros++;
    return 2 ** zeros - 1 + this.read(zeros);
  }

  /**
   * Odd codes are positive and even ones negative: 1, 2, 3, 4 become 1, -1, 2, -2.
   */
  signedGolomb(): number {
    const value = this.golomb();
    return value & 1 ? (value + 1) / 2 : -value / 2;
  }
}
