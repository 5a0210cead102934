import { setting } from "../../kit/command.ts";

export const AUTOMATIC = "2";

export interface Threshold {
  volts: string;
  min: number;
  max: number;
  isWrong: boolean;
}

export interface Supply {
  mode: string;
  /** Shutdown and power-on voltage of a 12 V system, then of a 24 V system. */
  thresholds: Threshold[];
  voltage: string;
  detected: string;
}

/** The text's leading number to the nearest tenth, a half going up; nothing when there is none. */
function toTenths(text: string): string | undefined {
  // Shifted as a text: as a binary number 8.35 lies just below the half.
  const tenths = Math.round(Number(`${Number.parseFloat(text)}e1`));
  return Number.isFinite(tenths) ? (tenths / 10).toFixed(1) : undefined;
}

export function readSupply([mode = "", ...fields]: string[]): Supply | undefined {
  const thresholds = fields.slice(0, 4).flatMap((field, index) => {
    const volts = toTenths(field);
    const [min, max] = index < 2 ? [8, 14] : [16, 28];
    return volts ? { volts, min, max, isWrong: false } : [];
  });
  return thresholds.length < 4 ? undefined : { mode, thresholds, voltage: fields[4] ?? "", detected: fields[5] ?? "" };
}

/** Rounds a threshold that lies in its range, and marks any other. */
export function setPower(threshold: Threshold) {
  const volts = toTenths(threshold.volts);
  const fits = volts !== undefined && Number(volts) >= threshold.min && Number(volts) <= threshold.max;
  Object.assign(threshold, { isWrong: !fits }, fits && { volts });
}

export const supplySetting = ({ mode, thresholds }: Supply) =>
  setting("$POWER", [mode, ...thresholds.map(({ volts }) => volts)]);
