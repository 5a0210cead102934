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
  [ScalarType.STRING]: (from) => from.string(),
};

/**
 * Reads a message of very many like records, such as a track, with less work for the garbage collector: records hold
 * only what was sent, and a list of numbers that repeats the one before it is the same list, so nobody may change it.
 */
export function decodeSparse(schema: DescMessage, bytes: Uint8Array): object {
  return messageReader(schema)(new BinaryReader(bytes), bytes.length);
}

function messageReader({ fields }: DescMessage) {
  const readers: ReturnType<typeof fieldReader>[] = [];
  for (const field of fields) readers[field.number] = fieldReader(field);
  return (from: BinaryReader, length: number) => {
    const record: Fields = {};
    for (const end = from.pos + length; from.pos < end; ) {
      const tag = from.uint32();
      const read = readers[tag >>> 3];
      if (read) read(from, record, tag & 7);
      else from.skip(tag & 7, tag >>> 3);
    }
    return record;
  };
}

function valueReader(field: DescField): Read {
  const nested = field.message && messageReader(field.message);
  if (nested) return (from) => nested(from, from.uint32());
  // Enumerations have no scalar type.
  const read = scalars[field.scalar ?? ScalarType.INT32];
  if (!read) throw new Error(`No reader for the type of ${field.name}`);
  return read;
}

function fieldReader(field: DescField): (from: BinaryReader, record: Fields, wireType: WireType) => void {
  const name = field.localName;
  const read = valueReader(field);
  const isPackable = !field.message && field.scalar !== ScalarType.STRING;
  const values: unknown[] = [];
  let last: unknown[] = [];

  const readPacked = (from: BinaryReader) => {
    const length = from.uint32();
    let count = 0;
    let isSame = true;
    for (const end = from.pos + length; from.pos < end; count++) {
      values[count] = read(from);
      isSame &&= values[count] === last[count];
    }
    if (!isSame || count !== last.length) last = values.slice(0, count);
    return last;
  };

  return (from, record, wireType) => {
    const list = record[name] as unknown[] | undefined;
    if (field.fieldKind !== "list") record[name] = read(from);
    else if (isPackable) {
      const more = wireType === WireType.LengthDelimited ? readPacked(from) : [read(from)];
      record[name] = list ? list.concat(more) : more;
    } else if (list) list.push(read(from));
    else record[name] = [read(from)];
  };
}
