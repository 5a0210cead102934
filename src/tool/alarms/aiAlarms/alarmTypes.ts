/*
 * Turns the recorder's type codes, alarm ids and sensitivity levels into translated names and
 * lists to choose from. A type code selects a table, whose rows pair ids with text keys. The texts
 * are looked up at each call and not kept in the tables.
 */
import { type Choice, choices, textOf } from "../../kit/rows/choices.ts";
import { type TextName, t } from "../../texts.ts";

/** The names of the AI functions, by their type code. */
export const AiList = ["ADAS", "DSM1", "DSM2", "BSD1", "BSD2", "BSD3", "ADAS", "DSM", "BSD", "GSENSOR"];

export type AlarmText = TextName<"simpleAlarm">;

export interface AlarmTypeEntry {
  label: string;
  value: number;
}

/** The recorder's alarm ids, each with the key of its name. */
type Table = [id: number, key: AlarmText][];

/**
 * An id and the number in its key can differ: alarm 8 has the text ADAS_12.
 */
const adasAlarmType: Table = [
  [1, "ADAS_1"],
  [2, "ADAS_2"],
  [3, "ADAS_3"],
  [4, "ADAS_4"],
  [5, "ADAS_5"],
  [6, "ADAS_6"],
  [7, "ADAS_7"],
  [8, "ADAS_12"],
  [31, "ADAS_31"],
];
/**
 * Rows keep this order in the list. Ids 254 and 9 share a text, so a name doesn't identify an id.
 */
const dsm1AlarmType: Table = [
  [1, "DSM_16"],
  [254, "DSM_15"],
  [2, "DSM_2"],
  [3, "DSM_3"],
  [4, "DSM_4"],
  [5, "DSM_5"],
  [7, "DSM_6"],
  [16, "DSM_7"],
  [17, "DSM_8"],
  [18, "DSM_17"],
  [32, "DSM_18"],
  [31, "DSM_10"],
  [251, "DSM_13"],
  [252, "DSM_14"],
  [9, "DSM_15"],
  [250, "DSM_9"],
  [248, "DSM_20"],
];
const dsm2AlarmType: Table = [
  [10, "DSM_9"],
  [12, "DSM_11"],
  [13, "DSM_12"],
];
const bsd1AlarmType: Table = [[3, "BSD_4"]];
const bsd2AlarmType: Table = [[4, "BSD_4"]];
const bsd3AlarmType: Table = [[5, "BSD_4"]];
const gSensorAlarmType: Table = [
  [1, "SDA_1"],
  [2, "SDA_2"],
  [3, "SDA_3"],
  [22, "SDA_8"],
  [23, "SDA_9"],
];

/**
 * Keys are strings because getAlarmList converts numeric types with String(). Types 6 to 8 have no
 * table and give an empty list.
 */
const tables = new Map([
  ["0", adasAlarmType],
  ["1", dsm1AlarmType],
  ["2", dsm2AlarmType],
  ["3", bsd1AlarmType],
  ["4", bsd2AlarmType],
  ["5", bsd3AlarmType],
  ["9", gSensorAlarmType],
]);

export const alarmText = (key: AlarmText) => t(`simpleAlarm.${key}`);

export const getAlarmList = (type: string | number): AlarmTypeEntry[] =>
  (tables.get(String(type)) ?? []).map(([value, key]) => ({ label: alarmText(key), value }));

/**
 * Number() makes "08" match 8; an unknown id gives an empty name.
 */
export const getAlarmName = (type: string, id: string) =>
  getAlarmList(type).find(({ value }) => value === Number(id))?.label ?? "";

const levels = ["one", "two", "three", "four", "five"] as const;

/** Levels count from 1. The G-sensor has three, named like the middle ones of the five. */
export const sensitivities = (isGSensor: boolean): Choice[] =>
  choices((isGSensor ? levels.slice(1, 4) : levels).map(alarmText), [1, 2, 3, 4, 5]);

export const getSensitive = (level: string) => textOf(sensitivities(false), level);
/**
 * The names are shifted by one against getSensitive: level 2 is "three" here and "two" there.
 */
export const getSensitiveGSensor = (level: string) => textOf(sensitivities(true), level);
