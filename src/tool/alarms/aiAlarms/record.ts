import { parseCommand, setting } from "../../kit/command.ts";
import { byteChangeAlarm, convertToBinary } from "../../kit/masks.ts";
import type { AiControlParams } from "./control.ts";

/** The parts of a record, in the recorder's order. */
const parts = [
  "algorithmType",
  "alarmType",
  "enable",
  "speed",
  "sensitivity",
  "alarmInterval",
  "voicebroadcast",
  "alarmBefore",
  "alarmAfter",
  "picNum",
  "fileChn",
  "binFile",
  "uploadPlatform",
  "alarmOut",
  "controlTime",
] as const;

/** The parts that travel as a bit mask, each with the count that is its width. */
export const widths = { fileChn: "videoChn", uploadPlatform: "platChn", alarmOut: "ioChn" } as const;

type Part = (typeof parts)[number];
export type ListPart = keyof typeof widths;
export type FlagPart = "enable" | "voicebroadcast" | "binFile" | "buzzer";
export type TextPart = Exclude<Part, ListPart | FlagPart>;

/** The settings of one alarm as they came, the masks as lists of numbers from 1. */
export type AiAlarmRecord = Record<Exclude<Part, ListPart>, string> & Record<ListPart, string[]>;

/** A record in a form. The G-sensor has no trigger speed: that part switches its buzzer. */
export type EditableRecord = Record<TextPart, string> &
  Record<FlagPart, boolean> &
  Record<ListPart, (string | number)[]>;

/** What a list gives its editor. */
export interface HandedAlarm {
  item: AiAlarmRecord;
  selectType: string;
  form: AiControlParams;
  index: number;
  /** The attachment channel that can't be changed, "-1" for none. */
  disabledIndex: string;
}

const isList = (part: Part): part is ListPart => part in widths;

export const alarmQuery = (type: string) => `$SIMPLIFYAIALARMGET,${type}`;

export const channelsOf = (mask: number) => (mask > 0 ? convertToBinary(mask).map(String) : []);
export const maskOf = (channels: (string | number)[], width: number) => byteChangeAlarm(channels.map(Number), width);

function readRecord(field: string): AiAlarmRecord {
  const texts = field.split("*");
  const entries = parts.map((part, position) => {
    const text = texts[position] ?? "";
    return [part, isList(part) ? channelsOf(Number.parseInt(text, 10)) : text];
  });
  return Object.fromEntries(entries);
}

/** One record for each field of the reply, also for a blank one. */
export function setAlarmData(reply: string): AiAlarmRecord[] | undefined {
  const { fields } = parseCommand(reply);
  return fields.length > 0 ? fields.map(readRecord) : undefined;
}

const hasId = (record: { alarmType: string }) => record.alarmType.trim() !== "";

/** The records that the G-sensor's pages count. */
export const getValidAlarmData = (reply: string): AiAlarmRecord[] =>
  parseCommand(reply)
    .fields.filter((field) => field.split("*").length >= 10)
    .map(readRecord)
    .filter(hasId);

export const formatData = (record: AiAlarmRecord): EditableRecord => ({
  ...record,
  enable: record.enable === "1",
  buzzer: record.speed === "1",
  voicebroadcast: record.voicebroadcast === "1",
  binFile: record.binFile === "1",
});

export function getTableData(record: EditableRecord, params: AiControlParams, isGSensor = false): string {
  const values = parts.map((part) => {
    if (isList(part)) return maskOf(record[part], params[widths[part]]);
    const value = record[isGSensor && part === "speed" ? "buzzer" : part];
    return typeof value === "boolean" ? Number(value) : value;
  });
  return values.join("*");
}

export function alarmSetting(record: EditableRecord, params: AiControlParams, isGSensor = false) {
  const text = getTableData(record, params, isGSensor);
  const isShifted = text.split("*").length !== parts.length;
  return hasId(record) && !isShifted ? setting("$SIMPLIFYAIALARMSET", [text]) : null;
}
