import { isOn, setting } from "../kit/command.ts";

export interface Mirror {
  horizontal: boolean;
  vertical: boolean;
}

/** One camera's entry among the fields of "$MIRROR", such as "2*1*0". */
export function readMirror(entries: readonly string[], index: number): Mirror | undefined {
  const [, horizontal, vertical] = entries[index]?.split("*") ?? [];
  return vertical === undefined ? undefined : { horizontal: isOn(horizontal), vertical: isOn(vertical) };
}

/** All entries as they came, but for the two flags of one camera. */
export function mirrorSetting(entries: readonly string[], index: number, { horizontal, vertical }: Mirror) {
  if (!readMirror(entries, index)) return null;
  const [lead = "", , , ...rest] = entries[index]?.split("*") ?? [];
  return setting(
    "$MIRROR",
    entries.map((entry, place) => (place === index ? [lead, horizontal, vertical, ...rest] : entry)),
  );
}
