/*
 * Runs records of many shapes through `decodeGpsRecord` and compares the fields that it has
 * written. Each case names a record and only those fields that matter to it. The texts are
 * expected in Chinese, which is set before the tests; one test changes to English and has to
 * change back. The last test covers the sensor names that a reply brings along.
 */
import { create } from "@bufbuild/protobuf";
import { beforeAll, expect, test } from "vitest";
import { DeviceLastGpsSchema } from "../../../protocol/platform/gen/provisional_pb.ts";
import { setLanguage } from "../../texts/catalogue.ts";
import { carStateIcons } from "../pictures.ts";
import { decodeGpsRecord } from "./decode.ts";
import type { GpsRecord } from "./gpsRecord.ts";
import { fillSensorNames } from "./sensors.ts";

beforeAll(() => setLanguage("zh"));

/**
 * A list of 40 flags with 1 at the given positions, the form of states, alarms and signals;
 * without arguments all are 0.
 */
const set = (...positions: number[]) => Array.from({ length: 40 }, (_, at) => Number(positions.includes(at)));
/**
 * Writes each item as its id followed by its values: [3, 501] is item 3 with the single value 501.
 */
const items = (...all: [id: number, ...values: number[]][]) => ({
  additionInfo: all.map(([gpsAdditionId, ...gpsAdditionCtn]) => ({ gpsAdditionId, gpsAdditionCtn })),
});
/**
 * Temperatures are hundredths of a degree, so -1250 is shown as -12.5. The alarm is given by name
 * here and the humidity alarm of the case below by number, and both forms must be understood.
 */
const hot = { isTemperatureEnable: true, temperature: -1250, temperatureAlarm: "SENSOR_ALARM_TYPE_HIGH_TEMPERATURE" };

// biome-ignore format: a case each
const cases: [string, GpsRecord, object][] = [
  ["nothing", {}, { speed: "0.00", recordSpeed: "0.00", mileage: "", dayMileage: 0, alarm: "", status: "", lat: 0, dir: 0, icon: carStateIcons.offlineIcon }],
  ["items without members", { additionInfo: [{}, ...[1, 3, 21, 23, 37, 48, 49, 234, 235, 254].map((gpsAdditionId) => ({ gpsAdditionId }))], sensorTemperatureHumidity: [{}] }, { mileage: "0.0", gpsNumber: "", wifiNumber: "卫星数(0)", sericeTime: "Invalid Date", tempHumidityText: "" }],
  ["alarms", { alarmInfo: set(0, 5, 15, 39) }, { alarm: "紧急报警,,", gnss: "GNSS 天线未接或被剪断" }],
  ["south and west", { latitude: 22_500_000, longitude: 113_900_000, stateInfo: set(2, 3) }, { lat2: -22.5, lon2: -113.9, szgeo: "-22.5, -113.9" }],
  ["in China", { latitude: 22_500_000, longitude: 113_900_000 }, { lat2: 22.5, lat: expect.closeTo(22.497, 3), lon: expect.closeTo(113.905, 3) }],
  ["speed and heading", { speed: 1234, direction: 337 }, { speed: "123.40", dir: 337, direction: { size: [19, 15] } }],
  ["nearly north", { direction: 338 }, { direction: { size: [15, 19] } }],
  ["ignition off", { stateInfo: set(9, 13), ...items([37, 1]) }, { status: "ACC 关", accStatus: 0, doorStateText: "前门开" }],
  ["ignition on", { stateInfo: set(0, 9, 10, 13, 15), ...items([37, ...set(0, 4)]) }, { status: "ACC 开 ,近光灯信号,制动信号 半载油路断开前门开后门开", doorStateText: "前门开 | 后门开", loc: "" }],
  ["a full load", { stateInfo: set(0, 8, 9), ...items([37, ...set(19)]) }, { status: "ACC 开  满载", statusSignal: "" }],
  ["storages", items([23, ...set(0, 11, 12)]), { alarmDisk: "主存储器(1,12)灾备存储器(1)" }],
  ["occlusion after loss", items([21, 1], [22, 0, 1]), { videoState: "视频遮挡(2)", alarmVideo: "视频遮挡(2)" }],
  ["no occlusion after loss", items([21, 1], [22, 0]), { videoState: "", alarmVideo: "视频丢失(1)" }],
  ["numbers", { stateInfo: set(1), ...items([1, 12345], [3, 501], [49, 41], [234, 2024, 13, 3, 9, 7, 5], [235, 87]) }, { mileage: "1234.5", recordSpeed: "50.10", gpsNumber: "定位 卫星数(41)", sericeTime: "2025-01-03 09:07:05", dayMileage: 8.7 }],
  ["a leap second", items([234, 2024, 12, 31, 23, 59, 60]), { sericeTime: "2025-01-01 00:00:00" }],
  ["a driver", { additionInfo: [{ gpsAdditionId: 254, platform_extra: { driver: { driverName: "Kim" } } }] }, { driverName: "Kim" }],
  ["low power before alarm", { stateInfo: set(), deviceState: "1", deviceLowPower: 1, deviceInAlarm: 1 }, { icon: carStateIcons.lowPowerIcon }],
  ["no fix", { stateInfo: set(), deviceState: 1 }, { icon: carStateIcons.unlocatedIcon }],
  ["a media message", { Latitude: "43000000", Speed: "55", Direction: "90", State: set(1, 14), AlarmSign: set(1), deviceState: "1", deviceAccState: "1", GPSAdditional: [{ AdditionalID: 1 }, { AdditionalID: 48, Additionalinfo1: 5 }] }, { lat2: 43, speed: "5.50", status: "低功耗 中门开", loc: "定位", alarm: "超速报警", mileage: "0", wifiNumber: "", icon: carStateIcons.onlineIcon }],
  ["hot sensors", { alarmInfo: set(1), sensorConfig: [{ id: 2, name: "Rear" }], sensorTemperatureHumidity: [{ id: 1, ...hot }, { id: 2, ...hot, isHumidityEnable: true, humidityAlarm: 5 }] }, { alarm: "超速报警,高温(1,2),传感器异常(2)", tempHumidityText: "传感器1:-12.5℃/- | Rear:-12.5℃/异常" }],
  ["sensors that are off, or don't say", create(DeviceLastGpsSchema, { sensorTemperatureHumidity: [{ id: 1, isTemperatureEnable: false, isHumidityEnable: false }, { id: 3 }] }), { tempHumidityText: "传感器3:-/-" }],
];

// Some cases sit on a boundary or an order. Headings 337 and 338 lie on either side of 337.5,
// halfway between north-west and north, and swap the two sizes. Low power wins over an alarm for
// the icon. Flags 2 and 3 make latitude and longitude negative, and 22500000 is 22.5 degrees.
test.each(cases)("%s", (_, record, shown) => {
  // Decoding writes into the record that it is given and returns the same object, so the next line
  // can look at the input.
  expect(decodeGpsRecord(record)).toBe(record);
  // Fields that a case doesn't list may have any value.
  expect(record).toMatchObject(shown);
});

test("outside Chinese a comma parts the states", async () => {
  await setLanguage("en");
  const states = (...positions: number[]) => ({ stateInfo: set(...positions) });
  // The first record resembles the case with the ignition on, the last one the media message,
  // whose Chinese texts part the states with spaces or not at all.
  const records: GpsRecord[] = [
    { ...states(0, 9, 10, 13), ...items([37, ...set(0, 4)], [23, ...set(0, 11, 12)]) },
    { ...states(0, 8, 9), ...items([37]) },
    { State: set(1, 14) },
  ];
  // With the ignition on, flag 9 alone reads as half load, and 8 and 9 together as full load.
  expect(records.map((record) => decodeGpsRecord(record)?.status)).toEqual([
    "ACC on, Low beam, Brake, Half load, Fuel line cut, Front door open",
    "ACC on, Full load",
    "Low power, Middle door open",
  ]);
  // The disk text is found on the record itself, as the decoding above has changed it.
  expect(records[0]).toMatchObject({ alarmDisk: "Main storage(1,12), Backup storage(1)" });
  // The language is shared, so without this it would stay English for whatever runs next.
  await setLanguage("zh");
});

// Names are matched by the sensor's id.
test("a reply's sensor names replace those of its records", () => {
  const record = {
    sensorTemperatureHumidity: [
      { id: 1, name: "old" },
      { id: 2, name: "own" },
    ],
  };
  // One record is given here, while `getDeviceLastGpsCache` passes the reply's list; both have to
  // work, and the names are written in place.
  fillSensorNames(
    [
      { id: 1, name: "Cargo" },
      { id: 2, name: "" },
    ],
    record,
  );
  expect(record.sensorTemperatureHumidity.map(({ name }) => name)).toEqual(["Cargo", "own"]);
  // An empty reply has neither names nor records, and `getDeviceLastGpsCache` passes both on
  // unchecked, so this must not throw.
  expect(fillSensorNames(undefined, undefined)).toBeUndefined();
});
