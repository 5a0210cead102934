import { type ShellText, t } from "../texts.ts";
import { versionType } from "./edition.ts";

type Abbreviation =
  | "ADAS"
  | "DSM"
  | "HOD"
  | `BSD${1 | 2 | 3 | 4}`
  | "PFS"
  | "PFC"
  | "CMS"
  | "OM"
  | "MRD860"
  | "MLK530"
  | "MX740"
  | "G-Sensor";
/** A text of the catalogue, or an abbreviation that reads the same in every language. */
export type Title = ShellText | Abbreviation;

export function menuTitle(title: Title, edition = versionType): string {
  // One customer calls the driver monitor by another name.
  return title === "DSM" && edition === 3 ? "DMS" : t(title as ShellText);
}

/** A row of a table. Its title is looked up when it is read, as the texts are loaded after the tables. */
export function titled<T extends object>(title: Title, fields: T): T & { readonly title: string } {
  return {
    get title() {
      return menuTitle(title);
    },
    ...fields,
  };
}
