/*
 * Turns one reported position into the record that pages show, writing the results onto the very
 * object it was given. Two shapes come in, with small or capital names, and each value is taken
 * from whichever is there. Raw values are read before they are replaced, and the additions go in
 * first because the status text needs one of them. Texts come from the current catalogue; those
 * that repeat along a track are remembered by likeLast.
 */
import { currentCatalogue } from "../../texts/catalogue.ts";
import { gcj_encrypt } from "../datum/gcj.ts";
import { directionArrow } from "../pictures.ts";
import { writeAdditions } from "./additions.ts";
import {
  type DecodedRecord,
  type DirectionDescriptor,
  type Flag,
  type GpsRecord,
  isSet,
  sent,
  setPositions,
} from "./gpsRecord.ts";
import { likeLast } from "./likeLast.ts";
import { readSensors } from "./sensors.ts";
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
  const { dataTypeLang, locationStr } = currentCatalogue().carTree;
  const states = sent(record.stateInfo) ?? record.State ?? [];
  // An empty stateInfo counts as not sent, so such a record is treated as a media record too.
  const isMedia = !sent(record.stateInfo);
  const { general, gnss } = alarmNames(sent(record.alarmInfo) ?? record.AlarmSign);
  // Field by field, as Object.assign would turn each record of a track into a slow hash table.
  const to = record as unknown as DecodedRecord;
  // Has to precede the status text below, which takes statusSignal from the same object.
  writeAdditions(to, record);
  const sensors = readSensors(record.sensorConfig, ...(record.sensorTemperatureHumidity ?? []));
  // Read before to.direction is assigned, since to and record are one object. Text that isn't a
  // number gives 0.
  const heading = Number.parseInt(String(record.direction ?? record.Direction), 10) || 0;
  const lat2 = degrees(record.latitude ?? record.Latitude, states[STATE.south]);
  const lon2 = degrees(record.longitude ?? record.Longitude, states[STATE.west]);
  const { lat, lon } = gcj_encrypt(lat2, lon2);
  const szgeo = `${lat}, ${lon}`;

  to.dir = heading;
  // Adding 22 centres each eighth on its direction: 22 gives 44 / 45, so 0, while 23 gives 1. 350
  // gives 372 / 45, cut to 8, and the remainder brings it back to 0. An index below zero finds
  // nothing and falls back to north.
  to.direction = DIRECTIONS[Math.trunc((heading + 22) / 45) % 8] ?? (DIRECTIONS[0] as DirectionDescriptor);
  to.speed = formatSpeed(Number(record.speed ?? record.Speed) || 0);
  to.alarm = general && sensors.alarm ? `${general},${sensors.alarm}` : general || sensors.alarm;
  to.gnss = gnss;
  to.icon = stateIcon(record);
  to.accStatus = Number(!isMedia && isSet(states[STATE.ignition]));
  to.status = formatStateText(states, isMedia, to.statusSignal, record.Direction);
  to.loc = isMedia ? locationStr[isSet(states[STATE.located]) ? 1 : 0] : "";
  to.dataType = dataTypeLang[isSet(record.datatype) ? 0 : 1];
  to.doorStateText = formatDoorStates(states);
  to.tempHumidityText = sensors.text;
  to.tempHumidityAlarm = sensors.codes;
  to.tempHumidityAlarmSensors = sensors.sensorsByCode;
  to.tempHumidityParts = sensors.parts;
  to.lat = lat;
  to.lon = lon;
  to.lat2 = lat2;
  to.lon2 = lon2;
  to.szgeo = szgeo;
  to.szgeo2 = szgeo;
  return to;
}

const formatSpeed = likeLast((tenths: number) => (tenths / 10).toFixed(2));

/**
 * A flag's position is also the index of its name in the comma-separated text. With positions 0
 * and 5 set, the name at 0 goes to general and the name at 5 to gnss.
 */
const alarmNames = likeLast((flags: Flag[] | undefined) => {
  const positions = setPositions(flags);
  const names = positions.length ? currentCatalogue().carTree.alarmStr.split(",") : [];
  const group = (isGnss: boolean) =>
    positions
      .filter((position) => GNSS_ALARMS.includes(position) === isGnss)
      .map((position) => names[position])
      .join(",");
  return { general: group(false), gnss: group(true) };
});

function degrees(millionths: number | string | undefined, isNegative: Flag | undefined): number {
  const value = Number(millionths) / 1e6;
  // Catches NaN from an absent value as well as zero. isLocated compares with 0, and NaN would
  // pass there for a real place.
  if (!value) return 0;
  return isSet(isNegative) ? -value : value;
}
