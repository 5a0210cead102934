import {
  type DescField,
  type DescMessage,
  fromJson,
  type JsonValue,
  ScalarType,
  toBinary,
  toJson,
} from "@bufbuild/protobuf";
import { compileDemo } from "../../protocol/platform/demoSchema.ts";
import { decodeMessage } from "../../protocol/platform/messages.ts";
import { isRecord, type Sample, SampleError } from "./sample.ts";
import { encodeMsg } from "./schemaText.ts";

/** A sample's values as bytes of its own schema. */
export function encodeDemo(sample: Sample): Uint8Array {
  const Demo = compileDemo(encodeMsg(sample));
  return toBinary(Demo, fromJson(Demo, fitMessage(Demo, sample, "")));
}

/** What reads bytes by the schema of a sample. */
export function demoDecoder(sample: Sample): (bytes: Uint8Array) => JsonValue {
  const Demo = compileDemo(encodeMsg(sample));
  return (bytes) => toJson(Demo, decodeMessage(Demo, bytes, true));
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
