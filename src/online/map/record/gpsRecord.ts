import type { Point } from "../datum/gcj.ts";

/** Set when it is 1 or "1". */
export type Flag = number | string;

export interface Driver {
  driverName?: string;
  /** In seconds since 1970. */
  driverCardTime?: number;
  /** In seconds. */
  driverOperationDuration?: number;
}

export interface AdditionItem {
  gpsAdditionId?: number;
  gpsAdditionCtn?: number[];
  platform_extra?: { driver?: Driver };
  /** The same, as generated messages name it. */
  platformExtra?: { driver?: Driver };
  AdditionalID?: number;
  Additionalinfo1?: number;
  Additionalinfo2?: number[];
}

export interface SensorName {
  id?: number;
  name?: string;
}

export interface SensorReading extends SensorName {
  isTemperatureEnable?: boolean;
  isHumidityEnable?: boolean;
  /** In hundredths of a degree. */
  temperature?: number;
  humidity?: number;
  /** A code, or its name. */
  temperatureAlarm?: number | string;
  humidityAlarm?: number | string;
}

/** A position as the platform's services report it, or, with capitals, as its media messages do. */
export interface GpsRecord {
  deviceId?: string;
  deviceName?: string;
  company?: string;
  gpsTime?: string;
  /** In millionths of a degree; the signs are among the states. */
  latitude?: number;
  longitude?: number;
  /** In tenths of km/h. */
  speed?: number;
  direction?: number;
  alarmInfo?: Flag[];
  stateInfo?: Flag[];
  additionInfo?: AdditionItem[];
  deviceState?: Flag;
  deviceAccState?: Flag;
  deviceInAlarm?: Flag;
  deviceLowPower?: Flag;
  deviceIsLocated?: Flag;
  datatype?: Flag;
  sensorTemperatureHumidity?: SensorReading[];
  sensorConfig?: SensorName[];

  Latitude?: string;
  Longitude?: string;
  Speed?: string;
  Direction?: string;
  AlarmSign?: Flag[];
  State?: Flag[];
  GPSAdditional?: AdditionItem[];
}

export interface DirectionDescriptor {
  type: "image";
  image: string;
  clipOrigin: number[];
  clipSize: number[];
  size: number[];
  anchor: "center";
  angel: 0;
  retina: true;
}

export interface Additions extends Driver {
  /** The odometer in km; empty when the record has none. */
  mileage: string;
  dayMileage: number;
  recordSpeed: string;
  videoState: string;
  alarmVideo: string;
  alarmDisk: string;
  statusSignal: string;
  wifiNumber: string;
  gpsNumber: string;
  /** When the platform received it. */
  sericeTime: string;
}

export interface Sensors {
  tempHumidityText: string;
  tempHumidityAlarm: number[];
  /** The sensors' ids by the code of their alarm. */
  tempHumidityAlarmSensors: Record<number, number[]>;
  tempHumidityParts: { label: string; tempText: string; tempAlarm: boolean; humiText: string; humiAlarm: boolean }[];
}

/** A record with all that pages show of it. */
export interface DecodedRecord extends Omit<GpsRecord, "speed" | "direction">, Additions, Sensors {
  /** The heading, clockwise from north. */
  dir: number;
  direction: DirectionDescriptor;
  /** In km/h, with two decimals. */
  speed: string;
  alarm: string;
  gnss: string;
  icon: string;
  accStatus: number;
  status: string;
  loc: string;
  dataType: string;
  doorStateText: string;
  /** Where shifted maps have it (GCJ-02). */
  lat: number;
  lon: number;
  /** Where it is (WGS-84). */
  lat2: number;
  lon2: number;
  szgeo: string;
  szgeo2: string;
}

/** Before its first fix a recorder reports 0, 0, which no map should show. */
export const isLocated = ({ lat2, lon2 }: DecodedRecord) => lat2 !== 0 || lon2 !== 0;

/** Where a map has it. */
export const placeOf = ({ lat, lon, lat2, lon2 }: DecodedRecord, isShifted: boolean): Point =>
  isShifted ? { lat, lon } : { lat: lat2, lon: lon2 };

export const isSet = (flag: Flag | undefined) => flag === 1 || flag === "1";

/** Generated messages have an empty list where none was sent. */
export const sent = <T>(list: T[] | undefined) => (list?.length ? list : undefined);

export function setPositions(flags: readonly Flag[] = []): number[] {
  const positions: number[] = [];
  for (let position = 0; position < flags.length; position++) if (isSet(flags[position])) positions.push(position);
  return positions;
}
