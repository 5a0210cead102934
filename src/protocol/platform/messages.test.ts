/*
 * Holds the framing and decoding of the platform's sockets to exact bytes. One table goes from
 * records to frames, the next from bodies written by hand, which `sendBuffer` frames, back to
 * records. Cut frames and repeatable noise then check that damage gives a result and not an
 * exception.
 */
import { expect, test } from "vitest";
import { bytesToHex, stringToHexArray } from "../recorder/hex.ts";
import { pant, resBuffer, resVideoBuffer, sendBuffer, str2Bytes } from "./frame.ts";
import { GetUserTreeNodesResponseSchema } from "./gen/provisional_pb.ts";
import {
  decodeDeviceAttr,
  decodeDeviceSend,
  decodeLogin,
  decodeMessage,
  decodeReply,
  decodeTextMessage,
  decodeVideoLiveMessage,
  encodeDeviceAttr,
  encodeDeviceSend,
  encodeLogin,
  encodeOutSend,
  encodeTextSend,
  encodeVideoLiveSend,
  gobalPant,
} from "./messages.ts";

/**
 * Spaces in the tables only set the fields apart.
 */
const bytes = (hex: string) => stringToHexArray(hex.replaceAll(" ", ""));
const hex = (data: Uint8Array) => bytesToHex(data);

const RESERVED = "00000000";

// The bodies show which zeros are sent: a login leaves out empty texts, while a preview writes
// 1000, 2000 and 2800 for the fields set to 0.
test.each([
  ["heartbeat", gobalPant(), "000000c8", ""],
  ["media acknowledgement", pant(10000), "00002710", ""],
  ["login", encodeLogin({ userName: "u", userPassword: "p", platformType: 2 }), "00002710", "0a0175 120170 3002"],
  ["login by code", encodeLogin({ userName: "u", encryptedPwd: "p" }), "00002710", "0a0175 420170"],
  ["login without anything", encodeLogin({ userName: "", userPassword: "" }), "00002710", ""],
  ["query", encodeTextSend({ deviceId: "A1", configParam: "$X" }), "0000274a", "0a024131 12022458"],
  [
    "setting",
    encodeDeviceSend({ textIssuedCont: [{ deviceId: "7", textMark: [3], textContent: "$A" }] }),
    "00002718",
    "0a0a 0a0103 12022441 1a0137",
  ],
  [
    "setting without marks",
    encodeDeviceSend({ textIssuedCont: [{ deviceId: "7", textMark: [], textContent: "$A" }] }),
    "00002718",
    "0a07 12022441 1a0137",
  ],
  ["attributes", encodeDeviceAttr({ deviceId: ["7", "8"] }), "00002735", "0a0137 0a0138"],
  [
    "cut-off",
    encodeOutSend({ userName: "u", password: "p", command: 3, deviceId: "7" }),
    "00002767",
    "0a0175 120170 1803 220137",
  ],
  [
    "preview, with the zeros that were set",
    encodeVideoLiveSend({ strDeviceID: "7", nChn: 0, nStream: 1, userData: 0, RecvDataType: 0, sessionId: "s" }),
    "00000000",
    "0a0137 1000 1801 2000 2800 320173",
  ],
])("%s goes out byte for byte", (_, sent, code, body) => {
  const plain = body.replaceAll(" ", "");
  // Two digits make a byte: the 16 digits of the query announce 8 bytes, written 00000008.
  const length = (plain.length / 2).toString(16).padStart(8, "0");
  expect(hex(sent)).toBe(code + length + RESERVED + plain);
});

// Numbers come with their low seven bits first: ec07 is 108 + 7 × 128 = 1004. In the last row 500
// doesn't select the error schema, as `decodeVideoLiveMessage` takes no notice of the code.
test.each([
  ["a result that is left out", decodeDeviceSend, 20009, "120137", { deviceId: "7", result: 0 }],
  ["a result that has no name", decodeDeviceSend, 20009, "18ec07", { result: 1004 }],
  ["an error, whatever was awaited", decodeTextMessage, 500, "10904e 30f107", { requestCmdId: 10000, errCode: 1009 }],
  ["fields of a later version", decodeLogin, 20000, "9a0603010203 0a0173", { sessionId: "s" }],
  [
    "fields of another type than ours",
    decodeLogin,
    20000,
    "4007 4a0178 0a0173",
    { sessionId: "s", token: "", userId: 0 },
  ],
  ["a number of 64 bits", decodeLogin, 20000, "20ffffffffffffffffff01", { servTimestamp: "18446744073709551615" }],
  ["a text cut off within a character", decodeTextMessage, 20058, "0a0324e4bd", { configStr: "$\ufffd" }],
  [
    "a list that isn't packed",
    decodeDeviceAttr,
    20037,
    "0a06 1801 1800 1801",
    { deviceLists: [{ deviceType: [1, 0, 1] }] },
  ],
  ["the same list packed", decodeDeviceAttr, 20037, "0a05 1a03010001", { deviceLists: [{ deviceType: [1, 0, 1] }] }],
  ["media under any code", decodeVideoLiveMessage, 500, "1062 1803 22023031", { nType: 98, nChn: 3, StreamData: "01" }],
])("reads %s", (_, decode, code, body, fields) => {
  const received = decode(sendBuffer(code, bytes(body)));
  expect(received).toMatchObject({ code, body: fields });
  expect(received.fault).toBeUndefined();
});

test("a node's 64-bit id is its low 32 bits", () => {
  // The id is sent as 2^32 + 5, of which a 32-bit read keeps 5.
  const reply = decodeMessage(GetUserTreeNodesResponseSchema, bytes("0a0b 088580808010 10c09fab03"));
  expect(reply.treeNodeArray).toMatchObject([{ id: 5, parentId: 7_000_000 }]);
});

test("a body is all that follows the header, and damage is told, never thrown", () => {
  // The header announces 5 bytes and 9 follow: the announced length doesn't cut the body.
  expect(resBuffer(bytes("0000274a 00000005 00000000 010203040506070809")).body).toHaveLength(9);
  // With one byte after the code the body counts as empty and decodes to its defaults. A code
  // other than the reply's own is no fault.
  expect(decodeTextMessage(bytes("0000274a 00"))).toMatchObject({ code: 10058, body: { configStr: "" } });

  expect(resBuffer(bytes("000000")).fault).toBe("no frame, only 3 bytes");
  const damaged = decodeTextMessage(sendBuffer(20058, bytes("0a0524")));
  expect(damaged).toMatchObject({ code: 20058, fault: expect.stringContaining("GetDeviceConfigByTextResponse") });
  // After a failed decoding the body is still the raw bytes, so not even an empty `configStr` is
  // there.
  expect(damaged.body.configStr).toBeUndefined();

  let seed = 1;
  const random = () => {
    // From a fixed seed the noise is the same each time, so a failure can be repeated. The product
    // stays below 2^53 and is exact; a seed of 0 would stay 0.
    seed = (seed * 48271) % 2147483647;
    return seed;
  };
  for (let run = 0; run < 1000; run++) {
    const noise = Uint8Array.from({ length: random() % 60 }, () => random() % 256);
    // The six fixed codes are the keys of `replies`, so each of its schemas meets the noise; the
    // seventh is drawn anew in each run.
    for (const code of [500, 20000, 20009, 20010, 20037, 20058, random()]) {
      const received = decodeReply(sendBuffer(code, noise));
      expect(received.code).toBe(code);
    }
    // Here the noise is the header too, and may be too short for one; the call just mustn't throw.
    decodeReply(noise);
  }
});

test("a frame that came as a blob, and hex text of a media frame", async () => {
  expect(await resVideoBuffer(new Blob([sendBuffer(1, Uint8Array.of(7)) as BlobPart]))).toEqual(Uint8Array.of(7));
  // A failed read gives undefined, not a rejected promise.
  expect(await resVideoBuffer({ arrayBuffer: () => Promise.reject(new Error("gone")) })).toBeUndefined();
  expect([...str2Bytes("0A1b")]).toEqual([10, 27]);
  // An odd number of digits gives no bytes at all, not even the whole one.
  expect(str2Bytes("0a1")).toHaveLength(0);
});
