import { fitsRecord, isOn, setting } from "../kit/command.ts";
import { boxCount } from "../kit/masks.ts";
import { keepDecimal } from "../kit/numbers.ts";

/** The commands of a set of 1-Wire sensors, and what stands between the fields of a table row. */
export interface SensorCommands {
  table: string;
  get: string;
  set: string;
  search: string;
  separator: string;
}

export const recorderSensors: SensorCommands = {
  table: "$ONEWIRETABLE",
  get: "$ONEWIRETEMPERAGET",
  set: "$ONEWIRETEMPERASET",
  search: "$SEARCHTEMPSENSORLISTV31",
  separator: "~",
};

export const unitSensors: SensorCommands = {
  table: "$MX740ONEWIRETABLE",
  get: "$MX740TEMPERAGET",
  set: "$MX740TEMPERASET",
  search: "$MX740SEARCHTEMPSENSORLIST",
  separator: "^^",
};

/** Number, a field that isn't shown, name, temperature, state. */
export type TemperatureSensorRow = string[];

/** Null for a device that can't measure temperatures: it answers with one field that is no row. */
export function readSensorTable(fields: readonly string[], separator: string): TemperatureSensorRow[] | null {
  const rows = fields.slice(0, Math.max(fields.findLastIndex(Boolean), 0) + 1).map((field) => field.split(separator));
  return rows.length === 1 && rows[0]?.length === 1 ? null : rows;
}

export interface TemperatureSensorSettings {
  enabled: boolean;
  id: string;
  name: string;
  upperAlarm: boolean;
  upperLimit: string;
  lowerAlarm: boolean;
  lowerLimit: string;
  buzzer: boolean;
  /** The number of outputs, of which the mask chooses some. */
  ioNumber: number;
  ioMask: number;
  frequency: string;
  further: string[];
}

export function readSensor(fields: readonly string[]): TemperatureSensorSettings | null {
  const [enabled, id = "", name = "", upperAlarm, upper = "", lowerAlarm, lower = "", buzzer, io = ""] = fields;
  const [frequency, ...further] = fields.slice(9);
  if (frequency === undefined || !/^\d*\*\d*$/.test(io)) return null;
  const [count, mask] = io.split("*");
  return {
    enabled: isOn(enabled),
    id,
    name,
    upperAlarm: isOn(upperAlarm),
    upperLimit: keepDecimal(upper, 2),
    lowerAlarm: isOn(lowerAlarm),
    lowerLimit: keepDecimal(lower, 2),
    buzzer: isOn(buzzer),
    ioNumber: boxCount(count),
    ioMask: Number(mask),
    frequency,
    further,
  };
}

export function sensorSetting(commands: SensorCommands, number: string, sensor: TemperatureSensorSettings) {
  // They come back in a row of the table.
  if (![sensor.id, sensor.name].every((text) => fitsRecord(text, commands.separator))) return null;
  return setting(commands.set, [
    number,
    sensor.enabled,
    sensor.id,
    sensor.name,
    sensor.upperAlarm,
    sensor.upperLimit,
    sensor.lowerAlarm,
    sensor.lowerLimit,
    sensor.buzzer,
    sensor.ioMask % 2 ** sensor.ioNumber,
    sensor.frequency,
    ...sensor.further,
  ]);
}
