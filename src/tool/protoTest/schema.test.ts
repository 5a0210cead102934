import { expect, test } from "vitest";
import { demoText } from "../../protocol/platform/demoSchema.ts";
import { demoDecoder, encodeDemo } from "./demoMessage.ts";
import type { Sample } from "./sample.ts";
import { encodeMsg } from "./schemaText.ts";

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString("hex");

test.each<[Sample, string]>([
  [{}, " message Demo { }"],
  [
    { id: 5, pos: { x: 1, y: 2 }, tags: ["a"], pts: [{ x: 1 }], on: true },
    "message Pos {uint32 x = 1;uint32 y = 2;} message Ass… {uint32 x = 1;} message Demo { " +
      "uint32 id = 1;Pos pos = 2;repeated string tags = 3;repeated Ass… pts = 4;bool on = 5;}",
  ],
  [
    { a: [], b: [true], c: ["x", 1], none: null },
    "message None {} message Demo { repeated string a = 1;repeated string b = 2;repeated uint32 c = 3;None none = 4;}",
  ],
  [
    { in: { pos: { x: 1 } }, pos: { x: 2 }, Pos: { y: "" }, demo: {} },
    "message Pos {uint32 x = 1;} message In {Pos pos = 1;} message Pos2 {string y = 1;} message Demo2 {} " +
      "message Demo { In in = 1;Pos pos = 2;Pos2 Pos = 3;Demo2 demo = 4;}",
  ],
  [
    { list: [{ b: 1 }, { a: "", b: 2 }] },
    "message Ass… {uint32 b = 1;string a = 2;} message Demo { repeated Ass… list = 1;}",
  ],
])("the schema of %j", (sample, text) => {
  expect(demoText(encodeMsg(sample)).replace(/Ass[A-Z][a-z]{9}\b/g, "Ass…")).toBe(text);
});

test.each<[Sample, string]>([
  [{}, ""],
  [{ n: 0, text: "", on: false, none: null }, "080012001800"],
  [{ flags: [true], n: 4294967295 }, "0a047472756510ffffffff0f"],
])("the bytes of %j", (sample, bytes) => {
  expect(hex(encodeDemo(sample))).toBe(bytes);
});

test.each<Sample>([
  { pos: { x: 1 }, Pos: { name: "a" }, demo: { demo: { n: 3 } } },
  { list: [{ a: 1, in: { x: 1 } }, { in: { y: [2] }, b: "later" }, {}] },
  { a_b: 1, aB: 2, constructor: "c", _own: { toString: true } },
  { message: "a", option: 1, repeated: [2], map: { enum: 3 }, string: { optional: "b" }, Map: {} },
])("nothing of %j is lost on the way", (sample) => {
  expect(demoDecoder(sample)(encodeDemo(sample))).toEqual(sample);
});

test.each<Sample>([{ id: "" }, { id: 0, pos: { x: "" } }, { id: 0, pos: { x: 0 }, plate: { n: 0 }, name: "" }])(
  "a reply that doesn't fit the structure %j isn't read in part",
  (structure) => {
    const reply = encodeDemo({ id: 5, pos: { x: 1 }, plate: "A123BC77", name: "superman" });
    expect(demoDecoder({ id: 0 })(reply)).toEqual({ id: 5 });
    expect(() => demoDecoder(structure)(reply)).toThrow();
  },
);

test.each<[Sample, string, string]>([
  [{ n: -1 }, "badValue", "n"],
  [{ pos: { lat: 22.57 } }, "badValue", "pos.lat"],
  [{ ids: [1, 5e9] }, "badValue", "ids[1]"],
  [{ list: [{ n: 1 }, { n: "one" }] }, "badValue", "list[1].n"],
  [{ "a = 9; string b": 1 }, "badKey", "a = 9; string b"],
  [{ "": 1 }, "badKey", ""],
  [{ rows: [[1]] }, "badKey", "0"],
])("%j is refused", (sample, fault, key) => {
  expect(() => encodeDemo(sample)).toThrow(expect.objectContaining({ fault, key }));
});
