import { type DescMessage, fromJson, type JsonValue, toBinary, toJson } from "@bufbuild/protobuf";
import { compileDemo, type DemoParts, elementName, upperFirst } from "./demoSchema.ts";
import { file_installation } from "./gen/installation_pb.ts";
import { file_media } from "./gen/media_pb.ts";
import { file_platform } from "./gen/platform_pb.ts";
import { file_provisional } from "./gen/provisional_pb.ts";
import { decodeMessage, encodeMessage } from "./messages.ts";
import type { decodeSparse } from "./sparse.ts";

/** A generated message, or the name of one. By name, records hold only what was sent and enumerations are names. */
export type MessageRef = DescMessage | string;

/** A deep copy whose members are named in camel case. Bytes stay bytes. */
export function camel<Value>(value: Value): Value {
  if (typeof value !== "object" || value === null || value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(camel) as Value;
  const rename = (name: string) => name.replace(/_([a-z])/g, (_, letter) => upperFirst(letter));
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [rename(name), camel(member)])) as Value;
}

/** A schema text with the names between its braces in camel case. No application imports this. */
export const underscoreToCamelcaseWithinBrackets = (text: string) =>
  text.replace(/\{[^}]*\}/g, (body) => body.replace(/_([a-z\d])/gi, (_, letter) => upperFirst(letter)));

/** Two files may define one name; the platform's own comes first. */
function find(name: string): DescMessage {
  const all = [file_provisional, file_platform, file_media, file_installation].flatMap(({ messages }) => messages);
  const message = all.find((known) => known.name === name);
  if (!message) throw new Error(`The platform has no message "${name}"`);
  return message;
}

const SCALARS: Record<string, string> = { number: "uint32", string: "string", boolean: "bool" };

/** The schema of a record's own types: the definitions of what is nested in it, and its field lines. */
function encodeMsg(record: object, msgArr: string[] = []): DemoParts {
  const define = (name: string, nested: object | null) => {
    const { message } = encodeMsg(nested ?? {}, msgArr);
    msgArr.push(`message ${name} {${message}}`);
    return name;
  };
  const elementType = (element: unknown) => {
    if (typeof element !== "object") return typeof element === "number" ? "uint32" : "string";
    return define(elementName(), element);
  };
  const typeOf = (name: string, value: unknown) => {
    if (Array.isArray(value)) return `repeated ${value.map(elementType).at(-1) ?? "string"}`;
    return typeof value === "object" ? define(upperFirst(name), value) : SCALARS[typeof value];
  };
  const lines = Object.entries(record).map(([name, value], index) => {
    const type = typeOf(name, value);
    return type ? `${type} ${name} = ${index + 1};` : "";
  });
  return { msgArr, message: lines.join("") };
}

export const ProtobufHelper = {
  encodeMsg,

  /** With the empty name, the record's own types make the message. A name that no message has throws. */
  encode(record: object, message: MessageRef): Uint8Array {
    if (typeof message !== "string") return encodeMessage(message, { ...record });
    const schema = message ? find(message) : compileDemo(encodeMsg(record), { packed: true });
    const json = JSON.parse(JSON.stringify(record)) as JsonValue;
    return toBinary(schema, fromJson(schema, json, { ignoreUnknownFields: true }));
  },

  /** Never throws: no bytes, and bytes that aren't this message, give the empty record. */
  decode(bytes: Uint8Array | undefined, message: MessageRef, read: typeof decodeSparse = decodeMessage): object {
    if (!bytes?.length) return {};
    try {
      if (typeof message !== "string") return read(message, bytes);
      const schema = find(message);
      return toJson(schema, decodeMessage(schema, bytes)) as object;
    } catch {
      return {};
    }
  },
};
