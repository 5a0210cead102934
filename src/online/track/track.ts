import dayjs from "dayjs";
import { DATE_TIME } from "../../protocol/platform/time.ts";
import { decodeGpsRecord } from "../map/record/decode.ts";
import { type DecodedRecord, type GpsRecord, isLocated, type SensorName } from "../map/record/gpsRecord.ts";
import { fillSensorNames } from "../map/record/sensors.ts";

export type TrackRecord = DecodedRecord & { Time: string };

export interface Track {
  total: number;
  /** In the order of their times. */
  dataArr: TrackRecord[];
  /** In km. */
  allMileage: number;
}

export const NO_TRACK: Track = { total: 0, dataArr: [], allMileage: 0 };

/** In km/h. */
const FASTEST = 200;

/** A local time in ms. */
const instant = (time: string) => dayjs(time).valueOf() || 0;

/** With its leading zeros, which some platforms leave out, a time sorts as a text. */
const padded = (time = "") => (time.length === DATE_TIME.length ? time : time.replace(/\b\d\b/g, "0$&"));

function byTime(a: GpsRecord, b: GpsRecord): number {
  const [one, other] = [padded(a.gpsTime), padded(b.gpsTime)];
  return one < other ? -1 : Number(one > other);
}

export function prepareTrack(gpsInfo: GpsRecord[], sensorConfig?: SensorName[]): Track {
  // The track service gives degrees where the others give hundredths. Records may share a reading.
  for (const reading of new Set(gpsInfo.flatMap((record) => record.sensorTemperatureHumidity ?? []))) {
    if (typeof reading.temperature === "number") reading.temperature = Math.round(reading.temperature * 100);
  }
  const dataArr = fillSensorNames(sensorConfig, gpsInfo.toSorted(byTime)).map((record) => {
    const decoded = decodeGpsRecord(record) as TrackRecord;
    decoded.Time = record.gpsTime ?? "";
    return decoded;
  });
  return { total: dataArr.length, dataArr, allMileage: Number(distanceDriven(dataArr).toFixed(2)) || 0 };
}

interface Reading {
  odometer: number;
  at: number;
}

/** By the odometer, without the steps that nobody can drive: to and from a wrong record, and to another recorder's. */
function distanceDriven(records: TrackRecord[]): number {
  const readings: Reading[] = records
    .filter(({ mileage }) => mileage !== "")
    .map(({ mileage, Time }) => ({ odometer: Number(mileage), at: instant(Time) }));
  const credible = readings.filter((reading, index) => {
    const [before = reading, after = reading] = [readings[index - 1], readings[index + 1]];
    return (canDrive(before, reading) && canDrive(reading, after)) || !canDrive(before, after);
  });
  const steps = credible.reduce((driven, reading, index) => {
    const before = credible[index - 1] ?? reading;
    return canDrive(before, reading) ? driven + reading.odometer - before.odometer : driven;
  }, 0);
  // Several wrong records in a row bear each other out, and their way back may be long enough ago to count.
  const [first, last] = [readings[0], readings.at(-1)];
  return first && last && canDrive(first, last) ? Math.min(steps, last.odometer - first.odometer) : steps;
}

function canDrive(from: Reading, to: Reading): boolean {
  const driven = to.odometer - from.odometer;
  // Without a fix a recorder may repeat its last time, which then tells nothing.
  const hours = (to.at - from.at) / 3_600_000 || 1;
  // Some odometers count in tens, and records of one second may come in any order.
  return driven > -2 && driven <= 10 + hours * FASTEST;
}

/** For each record the one at whose place the vehicle stands: without a fix it stays where it was. */
export function vehicleStops(records: DecodedRecord[], first: DecodedRecord): DecodedRecord[] {
  let last = first;
  return records.map((record) => {
    if (isLocated(record)) last = record;
    return last;
  });
}

/** Null for a track without records. */
export function trackStatistics({ dataArr, allMileage }: Track) {
  const [first, last] = [dataArr[0], dataArr.at(-1)];
  if (!first || !last) return null;
  const lasted = Math.trunc((instant(last.Time) - instant(first.Time)) / 1000);
  const [hours, minutes, seconds] = [Math.trunc(lasted / 3600), Math.trunc(lasted / 60) % 60, lasted % 60];
  const duration = hours + minutes / 60;
  const speedArr = dataArr.map(({ speed }) => Number(speed));
  return {
    first,
    last,
    hours,
    minutes,
    seconds,
    averageSpeed: (duration ? allMileage / duration : 0).toFixed(2),
    maxSpeed: speedArr.reduce((most, speed) => Math.max(most, speed)),
    totalMileage: allMileage,
    speedArr,
    timeArr: dataArr.map(({ Time }) => padded(Time).slice(11, 19)),
  };
}
