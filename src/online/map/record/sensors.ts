/*
 * Turns the temperature and humidity readings of a record into labelled texts, alarm codes and the
 * ids of the sensors behind each code. A reading is named by itself, by the list of names, or by
 * its id, in that order. Each measurement passes through one helper that also collects its alarm,
 * and the collected codes become the alarm text at the end. The result is remembered by the
 * identity of its inputs, so readings have to be complete before they are first read.
 */
import { withNumber } from "../../../ui/catalogue.ts";
import { currentCatalogue } from "../../texts/catalogue.ts";
import type { GpsRecord, SensorName, SensorReading, Sensors } from "./gpsRecord.ts";
import { likeLast } from "./likeLast.ts";

/** By their code: the platform's name, and the entry of the catalogue. */
const ALARMS = [
  ["SENSOR_ALARM_TYPE_UNSPECIFIED", undefined],
  ["SENSOR_ALARM_TYPE_HIGH_TEMPERATURE", "highTemp"],
  ["SENSOR_ALARM_TYPE_LOW_TEMPERATURE", "lowTemp"],
  ["SENSOR_ALARM_TYPE_HIGH_HUMIDITY", "highHumidity"],
  ["SENSOR_ALARM_TYPE_LOW_HUMIDITY", "lowHumidity"],
  ["SENSOR_ALARM_TYPE_CONNECTION_ERROR", "connError"],
] as const;
/**
 * The index of the connection error in ALARMS; the two have to change together.
 */
const CONNECTION_ERROR = 5;

/**
 * Numbers pass unchanged, even those outside the table. A name becomes its index, and an unknown
 * or absent one, for which findIndex gives -1, becomes 0, no alarm.
 */
const sensorAlarmCode = (alarm: number | string | undefined) =>
  typeof alarm === "number"
    ? alarm
    : Math.max(
        0,
        ALARMS.findIndex(([name]) => name === alarm),
      );

/**
 * If an id is listed twice, its last named entry wins. Entries with id 0 or an empty name are
 * passed over.
 */
const nameOf = (sensorConfig: SensorName[] | undefined, sensor: SensorName) =>
  sensorConfig?.findLast(({ id, name }) => id && name && id === sensor.id)?.name;

/** Gives the records' readings the names that a reply lists beside them. */
export function fillSensorNames<R extends GpsRecord | GpsRecord[] | undefined>(
  sensorConfig: SensorName[] | undefined,
  records: R,
): R {
  // concat takes a single record, a list or nothing alike.
  for (const record of ([] as GpsRecord[]).concat(records ?? [])) {
    for (const reading of record.sensorTemperatureHumidity ?? []) {
      const name = nameOf(sensorConfig, reading);
      // Changes the reading in place. It has to happen before readSensors sees that reading, whose
      // remembered result would keep the old label.
      if (name) reading.name = name;
    }
  }
  return records;
}

/** A generated message inherits false for a switch that was not sent. */
const isOff = (reading: SensorReading, name: "isTemperatureEnable" | "isHumidityEnable") =>
  reading[name] === false && Object.hasOwn(reading, name);

const finite = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0);

/** What a record's readings say, with the names that the record itself gives its sensors. */
export const readSensors = likeLast((names: SensorName[] | undefined, ...readings: SensorReading[]) => {
  const { sensorAlarm, sensorConfig } = currentCatalogue().carTree;
  const codes: number[] = [];
  const sensorsByCode: Record<number, number[]> = {};
  const parts: Sensors["tempHumidityParts"] = [];

  // Gives the text of one measurement and, as a side effect, adds its alarm to codes and
  // sensorsByCode. A measurement that is switched off shows "-" and raises no alarm, whatever code
  // came with it.
  const measure = (
    { id }: SensorReading,
    isOn: boolean | undefined,
    alarm: number | string | undefined,
    text: string,
  ) => {
    const code = isOn ? sensorAlarmCode(alarm) : 0;
    if (code && !codes.includes(code)) codes.push(code);
    // The set keeps an id from being listed twice: when temperature and humidity of sensor 2 both
    // report code 5, the entry is [2].
    if (code && id) sensorsByCode[code] = [...new Set(sensorsByCode[code]).add(id)];
    if (!isOn) return { text: "-", alarm: false };
    return { text: code === CONNECTION_ERROR ? sensorAlarm.abnormal : text, alarm: code !== 0 };
  };

  for (const reading of readings) {
    const name = reading.name?.trim() || nameOf(names, reading);
    // Skipped only if both switches were really sent as false, or if there is neither id nor name
    // to label it. A reading without switches stays, as "-/-".
    if ((isOff(reading, "isTemperatureEnable") && isOff(reading, "isHumidityEnable")) || !(reading.id || name))
      continue;
    // 2350 becomes "23.5℃"; a value that isn't a number counts as 0.
    const degrees = `${(finite(reading.temperature) / 100).toFixed(1)}℃`;
    const temperature = measure(reading, reading.isTemperatureEnable, reading.temperatureAlarm, degrees);
    const humidity = measure(reading, reading.isHumidityEnable, reading.humidityAlarm, `${finite(reading.humidity)}%`);
    parts.push({
      label: name || withNumber(sensorConfig.defaultNamePrefix, reading.id ?? ""),
      tempText: temperature.text,
      tempAlarm: temperature.alarm,
      humiText: humidity.text,
      humiAlarm: humidity.alarm,
    });
  }
  const text = parts.map(({ label, tempText, humiText }) => `${label}:${tempText}/${humiText}`).join(" | ");
  return { text, codes, sensorsByCode, parts, alarm: formatSensorAlarms(codes, sensorsByCode) };
});

/**
 * Code 1 from sensors 2 and 3 gives the name of the alarm followed by "(2,3)". Codes without an
 * entry in the catalogue add no text, though they stay in codes.
 */
function formatSensorAlarms(codes: number[], sensorsByCode: Record<number, number[]>): string {
  const names = codes.flatMap((code) => {
    const entry = ALARMS[code]?.[1];
    const ids = sensorsByCode[code];
    return entry ? currentCatalogue().carTree.sensorAlarm[entry] + (ids ? `(${ids})` : "") : [];
  });
  return names.join(",");
}
