import { setting } from "../../kit/command.ts";
import { type CalibrationRow, calibrationRow } from "../calibrationRows.ts";
import { portOf, portSetting, type SerialPortRecord } from "../port.ts";

/** The serial function of a load sensor. */
const loadFunction = "52";

export interface Load {
  models: string[];
  /** A position among the models. */
  model: string;
  millivolts: string;
  kilograms: string;
  count: string;
}

function lowerTenth(text: string): string {
  const value = Math.floor(Number(text) * 10) / 10;
  return Number.isFinite(value) ? String(value) : "";
}

export function readLoad([names = "", model = "", millivolts = "", kilograms = "", count = ""]: string[]): Load {
  const models = names ? names.split("*") : [];
  return { models, model, millivolts: lowerTenth(millivolts), kilograms: lowerTenth(kilograms), count };
}

/** Voltage and weight in turn. */
export function readCalibration(fields: string[]): CalibrationRow[] {
  const values = fields.at(-1) === "" ? fields.slice(0, -1) : fields;
  return values.flatMap((value, index) => (index % 2 === 0 ? calibrationRow(value, values[index + 1]) : []));
}

/** The sensor's port as Save leaves it. */
export function loadPort(ports: SerialPortRecord[]): SerialPortRecord | undefined {
  const port = portOf(ports, [loadFunction]);
  return port && { ...port, line: { ...port.line, function: loadFunction } };
}

/** The table, every port with the sensor's in its place, and the model. */
export function loadSettings(
  rows: CalibrationRow[],
  ports: SerialPortRecord[],
  sensorPort: SerialPortRecord | undefined,
  model: string,
): string[] | null {
  const settings = [
    setting(
      "$WEGIHTCAL",
      rows.flatMap(({ value1, value2 }) => [value1, value2]),
    ),
    ...ports.map((port) => portSetting("$UARTSET", port.number === sensorPort?.number ? sensorPort : port)),
    model ? setting("$PREWEIGHT", [model]) : null,
  ];
  return settings.every((texts) => texts !== null) ? settings.flat() : null;
}
