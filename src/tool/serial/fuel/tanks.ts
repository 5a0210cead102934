import { setting } from "../../kit/command.ts";
import { type Choice, choices } from "../../kit/rows/choices.ts";

/** The serial function of a fuel-level sensor. */
export const fuelFunction = "3";
/** From this firmware on a recorder has a list of tanks; before, it has one record. */
export const tankListVersion = 30.11;

/** Fuel-level sensors by code. */
export const columnOilType = ["TUB", "N08", "PLUG", "ITALON", "GX"] as const;
/** The code of one, a position among them. */
export type FuelSensorType = string;
/** Those that the fuel pages name. */
export const columnsOilType = choices(columnOilType.slice(0, 4));

/** The types of an "$OILLISTPARAM" reply that are among the known ones, in the order of those. */
export const acceptedTypes = ([, ...codes]: string[], known: Choice[]) =>
  known.filter(({ value }) => codes.includes(value));

export const levelUnit = (type: FuelSensorType) => (type === "0" ? "cm" : "%");

/** A level, and the litres that it adds to the level before. */
export type FuelCalibrationPair = [level: string, increment: string];

export interface FuelTankRecord {
  type: FuelSensorType;
  number: string;
  threshold: string;
  count: string;
  capacity: string;
  sensorMax: string;
  /** No page reads this one, nor `link.reserved`. */
  reserved: string;
  level: string;
  litres: string;
  /** Where the sensor hangs; port "0" is none. The one record of old firmware doesn't tell. */
  link?: { reserved: string; port: string; subPort: string };
  pairs: FuelCalibrationPair[];
  /** False when fields are missing: the record can be shown, but not written back. */
  isWhole: boolean;
}

function readRecord(parts: string[], isListed: boolean): FuelTankRecord {
  const [type = "", number = "", threshold = "", count = "", capacity = "", sensorMax = "", reserved = ""] = parts;
  const [level = "", litres = "", linkReserved = "", port = "", subPort = ""] = parts.slice(7);
  const length = isListed ? 12 : 9;
  const pairs = parts
    .slice(length)
    .filter(Boolean)
    .map((pair): FuelCalibrationPair => {
      const [level = "", increment = ""] = pair.split("*");
      return [level, increment];
    });
  const link = isListed ? { reserved: linkReserved, port, subPort } : undefined;
  const isWhole = parts.length >= length;
  return { type, number, threshold, count, capacity, sensorMax, reserved, level, litres, link, pairs, isWhole };
}

/** Whether an "$OILPARAMV3" reply is the one record of old firmware. */
export const isSingleRecord = (fields: string[]) => fields.some(Boolean) && !fields.some((text) => text.includes("~"));

export const readSingleTank = (fields: string[]) => (isSingleRecord(fields) ? readRecord(fields, false) : undefined);

export const readTanks = (fields: string[]): FuelTankRecord[] =>
  isSingleRecord(fields) ? [] : fields.filter(Boolean).map((record) => readRecord(record.split("~"), true));

/** The two readings are no part of the setting. */
function write(tank: FuelTankRecord, ending: string[]): string[] | null {
  const { type, number, threshold, count, capacity, sensorMax, reserved, link, pairs } = tank;
  const place = link ? [link.reserved, link.port, link.subPort] : [];
  const fields = [type, number, threshold, count, capacity, sensorMax, reserved, ...place, ...pairs, ...ending];
  // The recorder would take a typed "~" or "*" and then garble its list with it.
  if (!tank.isWhole || fields.flat().some((text) => /[~*]/.test(text))) return null;
  return setting("$OILPARAMV3", fields);
}

/** The setting of the tank's own page: it ends with a comma, and has an empty field for a reserved 0. */
export const tankSetting = (tank: FuelTankRecord) =>
  write({ ...tank, reserved: Number(tank.reserved) === 0 ? "" : tank.reserved }, [""]);

/** The setting of a port's page, which changes nothing but the type. */
export const tankTypeSetting = (tank: FuelTankRecord, type: FuelSensorType) => write({ ...tank, type }, []);

/** Counted in whole tenths: as fractions, 0.1 + 16.6 + 0.3 is more than 17. */
export function isOverfilled({ capacity, pairs }: FuelTankRecord): boolean {
  const sum = pairs.reduce((litres, [, increment]) => litres + Number(increment), 0);
  return Math.round(sum * 10) > Number.parseInt(capacity, 10) * 10;
}

export const sharesPort = ({ link }: FuelTankRecord, others: FuelTankRecord[]) =>
  Boolean(Number(link?.port)) && others.some((other) => other.link?.port === link?.port);
