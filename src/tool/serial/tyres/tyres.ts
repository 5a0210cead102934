import { isOn, sameLength, setting } from "../../kit/command.ts";
import { boxCount } from "../../kit/masks.ts";
import { positionOf } from "../numbered.ts";

/** A sensor with its readings, as "$TPMSTABLE" lists it. */
export interface TpmsTableRecord {
  number: string;
  name: string;
  pressure: string;
  temperature: string;
}

export const readTyres = (fields: string[]): TpmsTableRecord[] =>
  fields.filter(Boolean).map((record) => {
    const [number = "", name = "", pressure = "", temperature = ""] = record.split("*");
    return { number, name, pressure, temperature };
  });

export interface TpmsParamRecord {
  number: string;
  enabled: boolean;
  name: string;
  minPressure: string;
  maxPressure: string;
  minTemperature: string;
  maxTemperature: string;
  overlay: boolean;
  buzzer: boolean;
  /** The mask of alarm outputs. */
  outputs: number;
  rest: string[];
}

/** One sensor of a "$TPMSPARAMV3" reply, with the table that it goes back in. */
export interface TyreInTable {
  sensor: TpmsParamRecord;
  outputCount: number;
  records: string[];
  position: number;
}

const wholeNumber = (text = "") => Math.max(0, Number.parseInt(text, 10) || 0);

export function readTyre([count, ...fields]: string[], wanted: string): TyreInTable | undefined {
  const records = fields.filter(Boolean);
  const position = positionOf(
    records.map((record) => record.split("*")[0]),
    wanted,
  );
  const parts = records[position]?.split("*");
  if (!parts) return undefined;
  const [number = "", enabled, name = "", minPressure = "", maxPressure = "", ...behind] = parts;
  const [minTemperature = "", maxTemperature = "", overlay, buzzer, outputs, ...rest] = behind;
  const limits = { minPressure, maxPressure, minTemperature, maxTemperature };
  const switches = { enabled: isOn(enabled), overlay: isOn(overlay), buzzer: isOn(buzzer) };
  const sensor = { number, name, ...limits, ...switches, outputs: wholeNumber(outputs), rest };
  return { sensor, outputCount: boxCount(count), records, position };
}

/** The whole table without the count of outputs. */
export function tyreSetting({ sensor, records, position }: TyreInTable): string[] | null {
  const { number, enabled, name, overlay, buzzer, outputs, rest } = sensor;
  const limits = [sensor.minPressure, sensor.maxPressure, sensor.minTemperature, sensor.maxTemperature];
  const edited = [number, enabled, name, ...limits, overlay, buzzer, outputs, ...rest];
  return setting(
    "$TPMSPARAMV3",
    records.map((record, index) => (index === position ? sameLength(record.split("*"), edited) : record)),
  );
}
