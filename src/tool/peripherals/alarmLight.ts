import { setting } from "../kit/command.ts";
import { binaryToDecimal, decimalToBinary } from "../kit/masks.ts";

/** The settings of the sound-and-light alarm unit. */
export interface AlarmLight {
  audioNum: number;
  /** One flag for each announcement; those beyond the named ones go back as they came. */
  checkedDate: boolean[];
  lightNum: number;
}

/** A missing field counts as 0; null for one that is no whole number. */
export function readAlarmLight([volume = "", mask = "", brightness = ""]: readonly string[]): AlarmLight | null {
  if (![volume, mask, brightness].every((field) => /^\d*$/.test(field))) return null;
  return { audioNum: Number(volume), checkedDate: decimalToBinary(mask), lightNum: Number(brightness) };
}

export const alarmLightSetting = ({ audioNum, checkedDate, lightNum }: AlarmLight) =>
  setting("$MLK530TD", [audioNum, binaryToDecimal(checkedDate.map(Number)), lightNum]);
