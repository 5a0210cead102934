import { decodeGpsRecord } from "../map/record/decode.ts";
import type { DecodedRecord, GpsRecord, SensorName } from "../map/record/gpsRecord.ts";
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

/** A local time in ms; one that can't be read lies before all others. */
export const instant = (time = "") => Date.parse(time.replace(" ", "T")) || 0;

export function prepareTrack(gpsInfo: GpsRecord[], sensorConfig?: SensorName[]): Track {
  const dataArr = fillSensorNames(sensorConfig, gpsInfo)
    .map((record) => ({ record, at: instant(record.gpsTime) }))
    .sort((one, other) => one.at - other.at)
    .map(({ record }) => {
      // The track service gives degrees where the others give hundredths.
      for (const reading of record.sensorTemperatureHumidity ?? []) {
        if (typeof reading.temperature === "number") reading.temperature = Math.round(reading.temperature * 100);
      }
      const decoded = decodeGpsRecord(record) as TrackRecord;
      decoded.Time = record.gpsTime ?? "";
      return decoded;
    });
  const hasOdometer = ({ mileage }: TrackRecord) => mileage !== "";
  const driven = Number(dataArr.findLast(hasOdometer)?.mileage) - Number(dataArr.find(hasOdometer)?.mileage);
  return { total: dataArr.length, dataArr, allMileage: Number(driven.toFixed(2)) || 0 };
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
    timeArr: dataArr.map(({ Time }) => Time.slice(11, 19)),
  };
}
