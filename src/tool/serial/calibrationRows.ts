import { keepDecimal } from "../kit/numbers.ts";

/** One point of a sensor's calibration: its two values in the order of the screen, and its tick for Delete. */
export interface CalibrationRow {
  check: boolean;
  value1: string;
  value2: string;
}

export interface CalibrationColumn {
  label: string;
  unit: string;
  placeholder?: string;
  unitId?: string;
}

/** The recorder's values are cut to one decimal. */
export const calibrationRow = (value1 = "", value2 = ""): CalibrationRow => ({
  check: false,
  value1: keepDecimal(value1, 2),
  value2: keepDecimal(value2, 2),
});

/** The element ids of a calibration table; those of a row get its position. */
export interface CalibrationIds {
  count: string;
  delete: string;
  add: string;
  row(position: number): { card?: string; check: string; value1: string; value2: string };
}
