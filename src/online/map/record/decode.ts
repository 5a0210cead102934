import { texts } from "../../texts/catalogue.ts";
import { gcj_encrypt } from "../datum/gcj.ts";
import { directionArrow } from "../pictures.ts";
import { readAdditions } from "./additions.ts";
import {
  type DecodedRecord,
  type DirectionDescriptor,
  type Flag,
  type GpsRecord,
  isSet,
  sent,
  setPositions,
} from "./gpsRecord.ts";
import { formatSensorAlarms, readSensors } from "./sensors.ts";
import { formatDoorStates, formatStateText, STATE, stateIcon } from "./states.ts";

const GNSS_ALARMS = [4, 5, 6];

/** By the eighth of the compass, clockwise from north. */
// biome-ignore format: one row
const DIRECTIONS = [[15, 19], [19, 17], [19, 15], [19, 18], [15, 19], [19, 20], [19, 15], [19, 15]].map(
  (size): DirectionDescriptor => (
    { type: "image", image: directionArrow, clipOrigin: [0, 0], clipSize: size, size, anchor: "center", angel: 0, retina: true }
  ),
);

/** Adds to a record all that pages show of it. Its speed and direction are replaced, so once is all it can take. */
export function decodeGpsRecord(record: GpsRecord): DecodedRecord {
  const { dataTypeLang, locationStr } = texts().carTree;
  const states = sent(record.stateInfo) ?? record.State ?? [];
  const isMedia = !sent(record.stateInfo);
  const { general, gnss } = alarmNames(sent(record.alarmInfo) ?? record.AlarmSign);
  const additions = readAdditions(record);
  const sensors = readSensors(record);
  const sensorAlarms = formatSensorAlarms(sensors.tempHumidityAlarm, sensors.tempHumidityAlarmSensors);
  const heading = Number.parseInt(String(record.direction ?? record.Direction), 10) || 0;
  const lat2 = degrees(record.latitude ?? record.Latitude, states[STATE.south]);
  const lon2 = degrees(record.longitude ?? record.Longitude, states[STATE.west]);
  const { lat, lon } = gcj_encrypt(lat2, lon2);
  const szgeo = `${lat}, ${lon}`;

  const shown = {
    dir: heading,
    direction: DIRECTIONS[Math.trunc((heading + 22) / 45) % 8] ?? (DIRECTIONS[0] as DirectionDescriptor),
    speed: ((Number(record.speed ?? record.Speed) || 0) / 10).toFixed(2),
    alarm: general && sensorAlarms ? `${general},${sensorAlarms}` : general || sensorAlarms,
    gnss,
    icon: stateIcon(record),
    accStatus: Number(!isMedia && isSet(states[STATE.ignition])),
    status: formatStateText(record, additions.statusSignal),
    loc: isMedia ? locationStr[isSet(states[STATE.located]) ? 1 : 0] : "",
    dataType: dataTypeLang[isSet(record.datatype) ? 0 : 1],
    doorStateText: formatDoorStates(states),
    lat,
    lon,
    lat2,
    lon2,
    szgeo,
    szgeo2: szgeo,
  };
  return Object.assign(record as Omit<GpsRecord, "speed" | "direction">, additions, sensors, shown);
}

function alarmNames(flags: Flag[] | undefined) {
  const positions = setPositions(flags);
  const names = positions.length ? texts().carTree.alarmStr.split(",") : [];
  const group = (isGnss: boolean) =>
    positions
      .filter((position) => GNSS_ALARMS.includes(position) === isGnss)
      .map((position) => names[position])
      .join(",");
  return { general: group(false), gnss: group(true) };
}

function degrees(millionths: number | string | undefined, isNegative: Flag | undefined): number {
  const value = Number(millionths) / 1e6;
  if (!value) return 0;
  return isSet(isNegative) ? -value : value;
}
