/*
 * Checks the sparse decoder against the encoder's bytes and bytes written by hand: what was sent
 * comes back without defaults, and like parts become one object without changing what the records
 * hold.
 */
import { expect, test } from "vitest";
import { SearchFullGpsRespSchema } from "./gen/provisional_pb.ts";
import { encodeMessage } from "./messages.ts";
import { decodeSparse } from "./sparse.ts";

// Lists of equal and of different length follow each other, so a list wrongly taken from the
// record before would show.
test("records come back as they were sent, with nothing added", () => {
  const reply = {
    statuscode: 1,
    gpsInfo: [
      { gpsTime: "now", devIdNum: "12345678901", stateInfo: [1, 0, 300], additionInfo: [{ gpsAdditionId: 1 }, {}] },
      {
        stateInfo: [1, 0, 300],
        sensorTemperatureHumidity: [{ temperature: -4.5, isHumidityEnable: false, humidityAlarm: 5 as const }],
      },
      { stateInfo: [1, 0] },
      { stateInfo: [1, 1] },
    ],
  };
  expect(decodeSparse(SearchFullGpsRespSchema, encodeMessage(SearchFullGpsRespSchema, reply))).toEqual(reply);
});

test("parts that repeat are shared, those that differ are not, and equal records stay two", () => {
  const record = (value: number, company: string) => ({
    company,
    additionInfo: [{ gpsAdditionId: 1, gpsAdditionCtn: [value] }],
  });
  const sent = [record(7, "Şeker"), record(7, "Şeker"), record(8, "Seker"), record(7, "Şeker")];
  const bytes = encodeMessage(SearchFullGpsRespSchema, { gpsInfo: sent });
  const { gpsInfo } = decodeSparse(SearchFullGpsRespSchema, bytes) as { gpsInfo: typeof sent };
  expect(gpsInfo).toEqual(sent);
  // Each place in a list is compared with the same place of the list before. Both `additionInfo`
  // parts are at place 0 and are shared; the two records are at places 0 and 1 of one list and
  // aren't.
  expect(gpsInfo[1]?.additionInfo[0]).toBe(gpsInfo[0]?.additionInfo[0]);
  expect(gpsInfo[1]).not.toBe(gpsInfo[0]);
});

test("lists may come number by number, unknown fields and types are passed over, and a cut message is refused", () => {
  // 0x12, 8 opens a record of eight bytes, with `stateInfo` as three single numbers under 0x18.
  // 0x78 and 0x7a are field 15, inside and after it, and are skipped. Five bytes leave three of
  // the eight, so the cut message throws.
  const bytes = Uint8Array.of(0x12, 8, 0x18, 1, 0x18, 0, 0x18, 1, 0x78, 7, 0x7a, 1, 0);
  expect(decodeSparse(SearchFullGpsRespSchema, bytes)).toEqual({ gpsInfo: [{ stateInfo: [1, 0, 1] }] });
  expect(() => decodeSparse(SearchFullGpsRespSchema, bytes.slice(0, 5))).toThrow();
});
