import { type DescField, type DescMessage, ScalarType } from "@bufbuild/protobuf";
import { BinaryReader, WireType } from "@bufbuild/protobuf/wire";

type Fields = Record<string, unknown>;
type Read = (from: BinaryReader) => unknown;

const scalars: Partial<Record<ScalarType, Read>> = {
  [ScalarType.UINT32]: (from) => from.uint32(),
  [ScalarType.INT32]: (from) => from.int32(),
  [ScalarType.UINT64]: (from) => String(from.uint64()),
  [ScalarType.BOOL]: (from) => from.bool(),
  [ScalarType.DOUBLE]: (from) => from.double(),
};
const utf8 = new TextDecoder("utf-8", { ignoreBOM: true });

/** How many places of a list are compared with the list before it. */
const COMPARED = 32;

/**
 * Reads a message. Records hold only what was sent, and a part that repeats that of the record before is the very same
 * object in both: a track has very many like ones, which would be much work for the garbage collector.
 *
 * A field that comes with another wire type than ours is skipped, as some are only guessed; with `isStrict` it throws.
 */
export function decodeSparse(schema: DescMessage, bytes: Uint8Array, isStrict = false): object {
  return messageReader(schema, bytes, isStrict)(new BinaryReader(bytes), bytes.length);
}

function messageReader({ fields }: DescMessage, bytes: Uint8Array, isStrict: boolean) {
  // Made when the first one comes, as a message may hold others of its own kind.
  let readers: ReturnType<typeof readersByTag> | undefined;
  return (from: BinaryReader, length: number) => {
    readers ??= readersByTag(fields, bytes, isStrict);
    const record: Fields = {};
    const end = from.pos + length;
    while (from.pos < end) {
      const tag = from.uint32();
      const read = readers[tag];
      if (read) read(from, record, tag & 7);
      else if (isStrict && fields.some(({ number }) => number === tag >>> 3))
        throw new TypeError(`Field ${tag >>> 3} has another type`);
      else from.skip(tag & 7, tag >>> 3);
    }
    if (isStrict && from.pos > end) throw new RangeError("The message has another type");
    return record;
  };
}

/** A tag holds the field's number and its wire type. */
function readersByTag(fields: DescField[], bytes: Uint8Array, isStrict: boolean) {
  const readers: ReturnType<typeof fieldReader>[] = [];
  for (const field of fields) {
    const { number, message, scalar, fieldKind } = field;
    const read = fieldReader(field, bytes, isStrict);
    const isNumber = !message && scalar !== ScalarType.STRING;
    if (isNumber) readers[(number << 3) | (scalar === ScalarType.DOUBLE ? WireType.Bit64 : WireType.Varint)] = read;
    // The numbers of a list may also come packed.
    if (!isNumber || fieldKind === "list") readers[(number << 3) | WireType.LengthDelimited] = read;
  }
  return readers;
}

/** A call of the browser's decoder costs more than spelling out a short text such as a time. */
function textOf(bytes: Uint8Array): string {
  const isPlain = bytes.length < 64 && bytes.every((byte) => byte < 128);
  return isPlain ? Reflect.apply(String.fromCharCode, undefined, bytes) : utf8.decode(bytes);
}

/** Reads a value that begins with its length, unless its bytes are those that it read last. */
function unlessRepeated(bytes: Uint8Array, read: (from: BinaryReader, length: number) => unknown): Read {
  let lastStart = 0;
  let lastLength = -1;
  let last: unknown;
  return (from) => {
    const length = from.uint32();
    const start = from.pos;
    if (start + length > bytes.length) throw new RangeError("The message is cut short");
    let alike = 0;
    if (length === lastLength) while (alike < length && bytes[start + alike] === bytes[lastStart + alike]) alike++;
    if (alike !== lastLength || alike !== length) last = read(from, length);
    lastStart = start;
    lastLength = length;
    from.pos = start + length;
    return last;
  };
}

function fieldReader(
  field: DescField,
  bytes: Uint8Array,
  isStrict: boolean,
): (from: BinaryReader, to: Fields, type: WireType) => void {
  const name = field.localName;
  const readText = (from: BinaryReader, length: number) => {
    from.pos += length;
    return textOf(bytes.subarray(from.pos - length, from.pos));
  };
  const readLong = field.message
    ? messageReader(field.message, bytes, isStrict)
    : field.scalar === ScalarType.STRING && readText;
  // Enumerations have no scalar type.
  const read = readLong ? unlessRepeated(bytes, readLong) : scalars[field.scalar ?? ScalarType.INT32];
  if (!read) throw new Error(`No reader for the type of ${field.name}`);

  if (field.fieldKind !== "list") {
    return (from, to) => {
      to[name] = read(from);
    };
  }

  if (readLong) {
    const places = Array.from({ length: COMPARED }, () => unlessRepeated(bytes, readLong));
    return (from, to) => {
      const list = to[name] as unknown[] | undefined;
      const place = places[list?.length ?? 0];
      const value = place ? place(from) : readLong(from, from.uint32());
      if (list) list.push(value);
      else to[name] = [value];
    };
  }

  const values: unknown[] = [];
  const readPacked = unlessRepeated(bytes, (from, length) => {
    let count = 0;
    for (const end = from.pos + length; from.pos < end; ) values[count++] = read(from);
    return values.slice(0, count);
  });
  return (from, to, type) => {
    const list = to[name] as unknown[] | undefined;
    const more = type === WireType.LengthDelimited ? readPacked(from) : [read(from)];
    to[name] = list ? list.concat(more) : more;
  };
}
