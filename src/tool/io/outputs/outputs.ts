import { isOn } from "../../kit/command.ts";

export const AlarmOutputMode = { Linkage: "0", Remote: "1", Manual: "2" } as const;

export interface AlarmOutputRow {
  outputNo: string;
  pinNo: string;
  outputMode: string;
  /** The state of an output that is driven by hand. */
  switchOn: boolean;
  switchLocked: boolean;
}

const isManual = (mode: string) => Number(mode) === Number(AlarmOutputMode.Manual);

/** Null when an item lacks its mode: Save would have to make one up. */
export function readOutputs(fields: readonly string[]): AlarmOutputRow[] | null {
  const items = fields.filter(Boolean).map((field) => field.split("*"));
  if (items.some((item) => item.length < 3)) return null;
  return items.map(([outputNo = "", pinNo = "", outputMode = "", state]) => ({
    outputNo,
    pinNo,
    outputMode,
    switchOn: isOn(state),
    switchLocked: state === undefined,
  }));
}

/** Each choice of Manual starts with the output on. */
export function clickRadio(output: AlarmOutputRow, mode: string) {
  output.outputMode = mode;
  output.switchOn = isManual(mode);
  output.switchLocked = !isManual(mode);
}

export function outputsSetting(command: string, outputs: readonly AlarmOutputRow[]): string[] {
  const items = outputs.map(({ outputNo, outputMode, switchOn }) =>
    [outputNo, outputMode, ...(isManual(outputMode) ? [Number(switchOn)] : [])].join("*"),
  );
  return [`${command},${items.join(",")}`];
}
