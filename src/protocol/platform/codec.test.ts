import { expect, test } from "vitest";
import { camel, ProtobufHelper, underscoreToCamelcaseWithinBrackets } from "./codec.ts";

const { encode, decode, encodeMsg } = ProtobufHelper;

test("by name, a record comes back with what was sent, and enumerations as names", () => {
  const server = { serverType: "ReqServerUserManage", serverPort: 8337 };
  const bytes = encode({ serverInfoResp: [server], unknown: 1 }, "QlcsLogInResponse");
  expect(decode(bytes, "QlcsLogInResponse")).toEqual({ serverInfoResp: [server] });
});

test("decoding never throws; encoding does for a name that no message has", () => {
  const broken = Uint8Array.of(0x0a, 0x7f);
  expect([decode(undefined, "Error"), decode(broken, "Error"), decode(broken, "SetReqType")]).toEqual([{}, {}, {}]);
  expect(() => encode({}, "Nothing")).toThrow("Nothing");
});

test("without a name the record's own types make the message", () => {
  expect([...encode({ a: 0, gap: undefined, b: "x", c: true }, "")]).toEqual([8, 0, 26, 1, 120, 32, 1]);
  expect([...encode({ in: { n: [1, 2] }, list: [{ t: "" }] }, "")]).toEqual([10, 4, 10, 2, 1, 2, 18, 2, 10, 0]);
  const { msgArr, message } = encodeMsg({ mixed: ["a", 1], none: null, list: [{}, {}] });
  expect(message).toMatch(/^repeated uint32 mixed = 1;None none = 2;repeated Ass[A-Z][a-z]{9} list = 3;$/);
  expect(msgArr).toHaveLength(3);
});

test("names become camel case, in records and inside a schema's braces", () => {
  const bytes = Uint8Array.of(1);
  expect(camel({ list: [{ device_id: bytes, a_1: null }] })).toEqual({ list: [{ deviceId: bytes, a_1: null }] });
  expect(underscoreToCamelcaseWithinBrackets("message A_s { a_1; enum B { x_y } c_d }")).toBe(
    "message A_s { a1; enum B { xY } c_d }",
  );
});
