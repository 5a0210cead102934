/*
 * Checks how message bodies turn into reply records. The table's bodies pass through packFrame and
 * parseMessage before decode, so framing is exercised along with it, while the snapshot test
 * spells out its frame by hand and the recording list goes straight to decode1205 and back through
 * encode1205.
 */
import { expect, test } from "vitest";
import { packFrame, parseMessage } from "./frame.ts";
import { iconv } from "./gbk.ts";
import { stringToHexArray } from "./hex.ts";
import { decode, decode1205, encode1205 } from "./reply.ts";

const hex = (text: string) => stringToHexArray(text.replaceAll(" ", ""));
const reply = (id: number, body: Uint8Array) => decode(parseMessage(packFrame(id, body)));

/**
 * 28 bytes, with numbers little-endian: the size 00000080 reads as 0x80000000, or 2147483648, and
 * the alarm bytes as 2 ** 63.
 */
const record = "02 240509130700 240509133959 0000000000000080 00 01 00 00000080";

test.each([
  ["a text", 0x0f04, iconv.encode("$BUS,京A12345;"), { code: "0f04", data: "$BUS,京A12345;" }],
  ["a parameter file", 0x0f08, iconv.encode("名称=1"), { code: "0f08", data: "名称=1" }],
  ["a success", 0x0300, hex("8300 00"), { code: "0300", data: 0 }],
  ["a failure", 0x0300, hex("8300 01"), { code: "0300", data: 1 }],
  ["a picture", 0x0f06, hex("ffd8ffd9 03"), { code: "0f06", data: "data:image/jpg;base64,/9j/2Q==", channel: 3 }],
  ["a message that nobody reads", 0x8001, hex("00"), {}],
])("decodes %s", (_, id, body, expected) => {
  expect(reply(id, body)).toEqual(expected);
});

test.each(["7d 02", "7d 01", "05"])("a snapshot's channel may stand behind the body; check code %s", (check) => {
  // The last byte of the id is chosen so that the check code comes out as wanted.
  const code = { "7d 02": 0x7e, "7d 01": 0x7d }[check] ?? 0x05;
  // The check code is the XOR of the bytes before it, so XORing the wanted code with the known
  // bytes gives the missing one: 0x0b for 0x05.
  const serial = (code ^ 0x0f ^ 0x06 ^ 0x04 ^ 0xff ^ 0xd8 ^ 0xff ^ 0xd9 ^ 0x02).toString(16).padStart(2, "0");
  const frame = hex(`7e 0f06 0004 00${serial} ffd8ffd9 02 ${check} 7e`);
  // The body ends in 0xd9, which is 217 and above the limit of 32, so decode takes the byte behind
  // the body.
  expect(decode(parseMessage(frame))).toMatchObject({ code: "0f06", channel: 2 });
});

test("decodes a recording list and ignores its cut-off end", () => {
  // The second record has only 9 of its 28 bytes, so the loop stops before it.
  const list = decode1205(hex(`0100 01000000 ${record} 01 240509130700 0000`));
  expect(list).toEqual({
    serialNumber: 1,
    totalAVResources: 1,
    data: [
      {
        logicalChannelNumber: 2,
        startTime: "24-05-09-13-07-00",
        endTime: "24-05-09-13-39-59",
        alarmFlag: 2 ** 63,
        audioVideoResourceType: 0,
        streamType: 1,
        storageType: 0,
        fileSize: 2147483648,
        fileSizeKB: 2097152,
        fileSizeMB: 2048,
        fileSizeGB: 2,
      },
    ],
  });
  expect(encode1205(1, list.data)).toEqual(hex(`0100 01000000 ${record}`));
  expect(decode1205(new Uint8Array())).toEqual({ serialNumber: 0, totalAVResources: 0, data: [] });
});
