import { type DemoParts, elementName, upperFirst } from "../../protocol/platform/demoSchema.ts";
import { isRecord, type Sample, SampleError } from "./sample.ts";

/** The field lines of each message by its name; a message stands before the one that holds it. */
type Definitions = Map<string, string>;

/** The definitions that a sample needs, and the fields of its own message. */
export function encodeMsg(sample: Sample): DemoParts {
  const definitions: Definitions = new Map();
  const message = encodeMessage(sample, definitions);
  return { msgArr: [...definitions].map(([name, lines]) => `message ${name} {${lines}}`), message };
}

function encodeMessage(sample: object | null, definitions: Definitions): string {
  const lines = Object.entries(sample ?? {}).map(([key, value], index) => {
    if (!/^[a-z_]\w*$/i.test(key)) throw new SampleError("badKey", key);
    return `${typeOf(key, value, definitions)} ${key} = ${index + 1};`;
  });
  return lines.join("");
}

function typeOf(key: string, value: unknown, definitions: Definitions): string {
  if (Array.isArray(value)) return `repeated ${filterArr(value, definitions)}`;
  if (typeof value === "number") return "uint32";
  if (typeof value === "boolean") return "bool";
  if (typeof value !== "object") return "string";
  return filterMessage(upperFirst(key), encodeMessage(value, definitions), definitions);
}

/** The type of a list's elements: the one that was set last. Only the first object sets one. */
function filterArr(list: unknown[], definitions: Definitions): string {
  const objects = list.filter((element) => typeof element === "object");
  const first = list.findIndex((element) => typeof element === "object");
  let type = "string";
  for (const [index, element] of list.entries()) {
    if (index === first) {
      type = elementName();
      definitions.set(type, encodeMessage(objects.reduce<unknown>(merge, null) as object | null, definitions));
    } else if (typeof element !== "object") {
      type = typeof element === "number" ? "uint32" : "string";
    }
  }
  return type;
}

/** One shape for two elements of a list. The keys of the first keep their places, and with them their numbers. */
function merge(first: unknown, later: unknown): unknown {
  if (Array.isArray(first) && Array.isArray(later)) return [...first, ...later];
  if (!isRecord(first) || !isRecord(later)) return first ?? later;
  const merged = new Map(Object.entries(first));
  for (const [key, value] of Object.entries(later)) merged.set(key, merge(merged.get(key), value));
  return Object.fromEntries(merged);
}

/** Objects of one name and one shape share a definition; another shape gets the name with a number. */
function filterMessage(wanted: string, lines: string, definitions: Definitions): string {
  const isTaken = (name: string) => name === "Demo" || (definitions.get(name) ?? lines) !== lines;
  let name = wanted;
  for (let number = 2; isTaken(name); number++) name = wanted + number;
  definitions.set(name, lines);
  return name;
}
