import { isOn, setting } from "../../kit/command.ts";

/** The sensor that tells which way a drum turns. */
export interface Rotation {
  enabled: boolean;
  type: string;
  inverted: string;
  cycle: string;
  /** The state, and what newer firmware sends behind it. */
  rest: string[];
}

export function readRotation([enabled, type = "", inverted = "", cycle = "", ...rest]: string[]): Rotation {
  return { enabled: isOn(enabled), type, inverted, cycle, rest };
}

/** The last field of the reply is a reading, and stays out. */
export const rotationSetting = ({ enabled, type, inverted, cycle, rest }: Rotation) =>
  setting("$ROTATESENSOR", [enabled, type, inverted, cycle, ...rest.slice(0, -1)]);
