const range = (count: number) => Array.from({ length: count }, (_, place) => place);

/** The places in the "$SYSTEMINFO" record that tell of the recorder itself. */
export const basicPlaces = range(12);
/** Those that tell of its AI functions; the one for its device id counts, but is never shown. */
export const aiPlaces = [12, 13, 14, 15, 18, 19, 20];
const DEVICE_ID = 15;

/** The value at each place, without its key. */
export const readSystemInfo = (fields: string[]) =>
  range(21).map((place) => (place === DEVICE_ID ? "" : (fields[place]?.split("*")[1] ?? "")));
