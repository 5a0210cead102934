/** One of the recorder's places for a Bluetooth sensor. Only an info record has a status and readings. */
export interface BleSlot {
  enable: string;
  /** The sensor's role on the vehicle, by which the recorder finds the slot. */
  type: string;
  mac: string;
  status: string;
  /** The readings, each as "unit^value". */
  data: string[] | "";
  vendor?: string;
}

/** The vendors' names, by sensor type and vendor id. */
export type BleVendorMap = Record<string, Record<string, string>>;

const entriesOf = (text: string) => text.replace(";", "").split(",").slice(1);

/** The parts of each entry; one without the separator is skipped. */
const split = (entries: string[], separator: string) =>
  entries.filter((entry) => entry.includes(separator)).map((entry) => entry.split(separator));

/** Reads the replies of the four Bluetooth queries. */
export const BleUtils = {
  getSupportTypeList: (text: string): BleVendorMap =>
    Object.fromEntries(
      split(entriesOf(text), "^^").map(([type, vendors = ""]) => [
        type,
        Object.fromEntries(split(vendors.split("^"), "*")),
      ]),
    ),

  /** The names of the supported types, in the order of the reply behind that of type 0. */
  getTypeList: (text: string, names: readonly string[]) =>
    [0, ...entriesOf(text).map((code) => Number.parseInt(code, 10))].map((code) => names[code]),

  getBlueLink: (text: string): BleSlot[] =>
    split(entriesOf(text), "^").map(([enable = "", type = "", , mac = "", vendor = ""]) => ({
      enable,
      type,
      mac,
      status: "",
      data: "",
      vendor,
    })),

  getBlueInfo: (text: string): BleSlot[] =>
    split(entriesOf(text), "~").map(([enable = "", type = "", mac = "", status = "", data]) => ({
      enable,
      type,
      mac,
      status,
      data: data ? data.split("*") : "",
    })),

  isValidMAC: (text: string) => /^([\da-f]{2}(:[\da-f]{2}){5}|[\da-f]{12})$/i.test(text),
};
