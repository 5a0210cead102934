import {
  create,
  createFileRegistry,
  type DescField,
  type DescMessage,
  fromJson,
  type JsonValue,
  ScalarType,
  toBinary,
  toJson,
} from "@bufbuild/protobuf";
import {
  FileDescriptorProtoSchema,
  FieldDescriptorProto_Label as Label,
  FieldDescriptorProto_Type as Type,
} from "@bufbuild/protobuf/wkt";
import schema from "protocol-buffers-schema";
import { decodeMessage } from "../../protocol/platform/messages.ts";
import { isRecord, type Sample, SampleError } from "./sample.ts";
import { schemaText } from "./schemaText.ts";

const scalars = new Map<string, Type>([
  ["uint32", Type.UINT32],
  ["string", Type.STRING],
  ["bool", Type.BOOL],
]);

/** A sample's values as bytes of its own schema. */
export function encodeDemo(sample: Sample): Uint8Array {
  const Demo = compile(schemaText(sample));
  return toBinary(Demo, fromJson(Demo, fitMessage(Demo, sample, "")));
}

/** What reads bytes by the schema of a sample. */
export function demoDecoder(sample: Sample): (bytes: Uint8Array) => JsonValue {
  const Demo = compile(schemaText(sample));
  return (bytes) => toJson(Demo, decodeMessage(Demo, bytes));
}

/** In the older syntax a field that is set is written, also when it is zero. */
function compile(text: string): DescMessage {
  const messageType = schema.parse(text).messages.map(({ name, fields }) => ({
    name,
    field: fields.map(({ name, tag, type, repeated }) => ({
      // The library would take the names a_b and aB for one.
      name: `field${tag}_${name}`,
      jsonName: name,
      number: tag,
      label: repeated ? Label.REPEATED : Label.OPTIONAL,
      type: scalars.get(type) ?? Type.MESSAGE,
      typeName: `.${type}`,
    })),
  }));
  const file = create(FileDescriptorProtoSchema, { name: "demo.proto", syntax: "proto2", messageType });
  return createFileRegistry(file, () => undefined).getMessage("Demo") as DescMessage;
}

/** The values as the fields carry them. One that would arrive as another is refused. */
function fitMessage({ fields }: DescMessage, sample: Sample, path: string): JsonValue {
  const values = new Map(Object.entries(sample));
  const entries = fields.flatMap((field) => {
    const [key, value = null] = [path + field.jsonName, values.get(field.jsonName)];
    if (value === null) return [];
    if (field.fieldKind !== "list") return [[field.jsonName, fit(field, value, key)]];
    if (!Array.isArray(value)) throw new SampleError("badValue", key);
    return [[field.jsonName, value.map((element, index) => fit(field, element, `${key}[${index}]`))]];
  });
  return Object.fromEntries(entries);
}

function fit({ message, scalar }: DescField, value: unknown, key: string): JsonValue {
  if (message && (value === null || isRecord(value))) return fitMessage(message, value ?? {}, `${key}.`);
  if (scalar === ScalarType.STRING && typeof value !== "object") return String(value);
  if (scalar === ScalarType.BOOL && typeof value === "boolean") return value;
  if (scalar === ScalarType.UINT32 && typeof value === "number" && value >>> 0 === value) return value;
  throw new SampleError("badValue", key);
}
