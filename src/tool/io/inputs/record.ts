import { boxCount, convertToBinary } from "../../kit/masks.ts";
import type { Choice } from "../../kit/rows/choices.ts";

/** The commands of a set of inputs, and what stands between the fields of a record. */
export interface InputCommands {
  records: string;
  functions: string;
  state: string;
  separator: string;
}

export const recorderInputs: InputCommands = {
  records: "$IOINFO",
  functions: "$IOSIGNALTYPEV3",
  state: "$IOSTATE",
  separator: "~",
};

export const unitInputs: InputCommands = {
  records: "$MX740IOINFO",
  functions: "$MX740IOSIGNALTYPEV3",
  state: "$MX740IOSTATE",
  separator: "^^",
};

/** The last two exist only on devices with alarm outputs. */
const fieldNames = [
  "ioName",
  "enable",
  "buzzer",
  "switchChannel",
  "eventName",
  "recordMask",
  "triggerPolarity",
  "logicInvert",
  "delay",
  "reportType",
  "captureMask",
  "captureMode",
  "shotCount",
  "shotInterval",
  "outputMask",
  "outputCount",
] as const;

/** The fields of one input, as they came. */
export type IoInputRecord = string[];
/** The same by name; a field that the record lacks is empty. */
export type Input = Record<(typeof fieldNames)[number], string>;

/** An empty field between two records keeps its place: an input is known by its position alone. */
export const readInputs = ([count, ...inputs]: readonly string[], separator: string) => ({
  alarmVideoChannel: boxCount(count),
  records: inputs.slice(0, inputs.findLastIndex(Boolean) + 1).map((input): IoInputRecord => input.split(separator)),
});

/**
 * Half a letter at the end of a foreign name swallows the "~" or the first "^" behind it, and all that follows moves up.
 * A recorder has both of the last two fields or none, but a unit's record may lack only the last.
 */
export function isWhole(record: IoInputRecord | undefined, { separator }: InputCommands): record is IoInputRecord {
  const length = record?.length ?? 0;
  if (length < 14 || length > 15) return length > 15;
  if (separator === recorderInputs.separator) return length === 14;
  return !record?.some((field) => /[^\0-\x7f]\^\d*$/.test(field));
}

export const inputOf = (record: IoInputRecord) =>
  Object.fromEntries(fieldNames.map((name, position) => [name, record[position] ?? ""])) as Input;

/** The record that takes the place of the received one, with as many fields as that had. */
export function recordOf(input: Input, received: IoInputRecord, switches: readonly Choice[]): IoInputRecord {
  const listed = (code: string) => (["1", "2"].includes(code) ? code : "0");
  const written: Input = {
    ...input,
    switchChannel: switchValue(switches, input.switchChannel),
    reportType: listed(input.reportType),
    captureMode: listed(input.captureMode),
  };
  const fields = fieldNames.map((name) => written[name]);
  return received.map((field, position) => fields[position] ?? field);
}

/** A record names its screen switch by value or by position. One that is neither, or empty, stays as it is. */
export const switchValue = (switches: readonly Choice[], code: string) =>
  (switches.find(({ value }) => value === code) ?? (code ? switches[Number(code)] : undefined))?.value ?? code;

/** "!" joins replies on their way to the page, and a "^" at the end would run into the unit's separator. */
export const isEventName = (name: string) => !/[,~!;]|\^\^|\^$/.test(name);

/** The event names of the inputs whose bits are set in a state report. */
export function activeEvents(records: readonly IoInputRecord[], mask: string): string[] {
  const active = convertToBinary(mask);
  return records.filter((_, index) => active.includes(index + 1)).map((record) => inputOf(record).eventName);
}
