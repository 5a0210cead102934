// No application imports this.

const KM_PER_MILE = 1.60934;
const isMetric = (language: string) => language === "zh" || language === "tw";

/** Kilometres to miles (direction 0) or back, to two decimals, for the languages that count in miles. */
export function convertUnit(value: number | string, language = "zh", direction = 0): number {
  const number = Number.parseFloat(String(value));
  if (isMetric(language)) return number;
  return Number((direction === 0 ? number / KM_PER_MILE : number * KM_PER_MILE).toFixed(2));
}

export const byLangUnit = (unit: string, language = "zh") => (isMetric(language) ? unit : unit.replace("km", "mile"));
