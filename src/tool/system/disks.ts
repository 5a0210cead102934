import { t } from "../texts.ts";

export interface Disk {
  name: string;
  state: string;
  /** Both with their unit, as the recorder writes them. */
  total: string;
  free: string;
}

/** The disks of a "$DISKMANAGE" reply. */
export const readDisks = (fields: string[]): Disk[] =>
  fields.filter(Boolean).map((field) => {
    const [name = "", state = "", total = "", free = ""] = field.split("*");
    return { name, state, total, free };
  });

/** A disk's usage code in a "$DISKSTATUS" reply. */
export const usageOf = (fields: string[], name: string) =>
  fields.map((field) => field.split("*")).find(([disk]) => disk === name)?.[1];

/** In the order of their texts. */
export const diskStates = ["withoulock", "NoDisk", "DiskNoformat", "DiskStateError", "DiskNormal"];

const kinds = [["HDD", "HDD1"], ["SD", "SD1", "TF", "TF1"], ["SD2", "TF2"], ["EXT"], ["HDD2"]];

/** The number by which "$FORMAT" knows a disk, and its place, from 1, in "$FORMATSTATUS"; 0 for an unknown disk. */
export const formatKind = (name: string) => kinds.findIndex((names) => names.includes(name)) + 1;

/** A disk's name as it is shown. */
export const getNewName = (name: string) => (name === "EXT" ? t("diskStatus.title1") : name);
