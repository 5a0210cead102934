/*
 * Follows an alarm record from the recorder's reply to the setting that is sent back. The helper
 * reads one field, lays the edits over the form's version of it and writes it again, so each table
 * row compares text with text. The last test sets the lenient reader against the one that counts
 * records.
 */
import { expect, test } from "vitest";
import { initialControl, readControl } from "./control.ts";
import { alarmSetting, type EditableRecord, formatData, getValidAlarmData, setAlarmData } from "./record.ts";

/**
 * The eleventh part is the camera mask: 5 has bits 1 and 4 set, which reads as channels 1 and 3.
 */
const wire = "0*1*1*30*3*10*1*5*5*3*5*0*1*0*10";

function saved(field: string, edit: Partial<EditableRecord> = {}, { isGSensor = false, ...counts } = {}) {
  const [record] = setAlarmData(`$SIMPLIFYAIALARMGET,${field};`) ?? [];
  // The counts are the mask widths: with ioChn 0 a ticked output 1 is still written as 0.
  const form = { ...initialControl(), ...counts };
  const settings = record && alarmSetting({ ...formatData(record), ...edit }, form, isGSensor);
  return settings?.[0]?.replace("$SIMPLIFYAIALARMSET,", "");
}

test.each<[string, string, Partial<EditableRecord>, object, string | undefined]>([
  ["as it came", wire, {}, {}, wire],
  ["without the parts behind the fifteenth", `${wire}*7*8`, {}, {}, wire],
  ["padded", "0*1*1*30", {}, {}, "0*1*1*30***0****0*0*0*0*"],
  ["with flags on only for 1", "0*1*2*30*9*10*x*5*5*3*x*1*-1*0*10", {}, {}, "0*1*0*30*9*10*0*5*5*3*0*1*0*0*10"],
  ["with masks cut to their width", wire, { fileChn: [1, "3", 9], alarmOut: [1] }, { ioChn: 0 }, wire],
  ["with a twelfth camera", wire, { fileChn: ["12"] }, { videoChn: 12 }, "0*1*1*30*3*10*1*5*5*3*2048*0*1*0*10"],
  ["with the G-sensor's buzzer", wire, { buzzer: true }, { isGSensor: true }, "0*1*1*1*3*10*1*5*5*3*5*0*1*0*10"],
  ["not without an alarm id", "", {}, {}, undefined],
  ["not with a star", wire, { picNum: "3*" }, {}, undefined],
  ["not with a comma", wire, { speed: "3,5" }, {}, undefined],
])("a record is saved %s", (_, field, edit, options, expected) => {
  expect(saved(field, edit, options)).toBe(expected);
});

// The four fields are a blank one, one of nine parts, one with a blank id and a full one of ten
// parts. Only the last passes both filters, while setAlarmData keeps all four.
test("the G-sensor counts records of ten parts with an id, the others every field", () => {
  const reply = "$SIMPLIFYAIALARMGET,,9*1*1*0*2*10*1*5*5,9* *1*0*2*10*1*5*5*3,9*22*1*0*2*10*1*5*5*3;";
  expect(getValidAlarmData(reply)).toMatchObject([{ alarmType: "22", fileChn: [], controlTime: "" }]);
  expect(setAlarmData(reply)).toHaveLength(4);
  expect(setAlarmData("$SIMPLIFYAIALARMGET")).toBeUndefined();
});

test("a function's switches are on unless 0, and a garbled count is none", () => {
  const control = { enable: true, voice: false, track: true, videoChn: 4, platChn: 0, ioChn: 2 };
  expect(readControl("1,2,0,,4,x,2".split(","))).toEqual(control);
});
