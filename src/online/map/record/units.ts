/** Where numbers and units would be put into a language's own form; so far all languages write them alike. */
export const localizeNumber = <T>(value: T, _locale = "zh") => value;
export const localizeUnit = (text: string, _locale = "zh") => text;

const withUnit = (unit: string) => (value: number | string | undefined) =>
  value === undefined || value === "" ? "" : `${localizeNumber(value)}${localizeUnit(unit)}`;

export const speedText = withUnit(" km/h");
export const distanceText = withUnit(" km");
