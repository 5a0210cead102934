import { APP_TYPE } from "../edition/constants.ts";

/** The functions that a recorder offers, by id. */
export interface FunctionList {
  /** Ids of the application type, then the recorder's, then those derived from its follow-up replies. */
  functionList: string[];
  /** The list without the derived ids, joined by ",". */
  functionListStr: string;
  runStatusList: string[];
}

const WIFI_BASE = ["02", "05", "09", "010"];
const PLATFORM_BASE = ["00", "01", "06", "07", "08", "02", "03", "04", "05"];

/** Functions that have several pages. */
const PARTS: Record<string, string[]> = {
  "62": ["62_1", "62_2"],
  "311": ["311_1", "311_2", "311_9"],
  "58": ["58_1", "58_2"],
};

const CALIBRATIONS: Record<string, string> = {
  DSM: "117_0",
  HOD: "117_1",
  ADAS: "117_2",
  BSD1: "117_3",
  BSD2: "117_4",
  BSD3: "117_5",
  BSD4: "117_6",
  DMS: "117_0",
};

/** The list that a "$SUPPORTFUNCTION" reply begins. */
export function startList(reply: string, appType: number): Omit<FunctionList, "runStatusList"> {
  const wifi = appType === APP_TYPE.WIFI_TARVIK;
  const functionList = [
    ...(wifi ? WIFI_BASE : PLATFORM_BASE),
    ...fieldsOf(reply)
      .flatMap((id) => PARTS[id] ?? [id])
      .filter((id) => !wifi || id !== "340"),
  ];
  return { functionList, functionListStr: functionList.join(",") };
}

/** The list with what a follow-up reply adds; other replies leave it as it is. */
export function extendList(list: FunctionList, reply: string): FunctionList {
  const fields = fieldsOf(reply);
  if (reply.includes("$IOSIGNALTYPEV3")) {
    if (fields.length < 2) return merge(list, ["206_null"]);
    return merge(list, derive("206", fields.map(afterStar)));
  }
  if (reply.includes("$UARTSET")) {
    if (fields.length < 2) return merge(list, ["211_null"]);
    return merge(
      list,
      derive(
        "211",
        fields.flatMap((field) => (field.split("~")[1] ?? "").split("*")),
      ),
    );
  }
  if (reply.includes("$AIINFO") || !reply.includes("$SYSTEMINFO")) return list;

  const [runStatus, calibrations] = [fields[19], fields[20]];
  if (!runStatus) return merge({ ...list, runStatusList: [] }, ["117_null"]);
  const names = dashed(afterStar(calibrations ?? ""));
  return merge(
    { ...list, runStatusList: dashed(afterStar(runStatus)) },
    names.flatMap((name) => CALIBRATIONS[name] ?? []),
  );
}

/** The recorder's serial number in its "$SYSTEMINFO" reply; empty when it has none. */
export const serialNumber = (reply: string) => afterStar(fieldsOf(reply)[1] ?? "");

/** The fields behind the command name. */
const fieldsOf = (reply: string) => reply.replace(";", "").split(",").slice(1);
const afterStar = (field: string) => field.split("*")[1] ?? "";
const dashed = (text: string) => text.split("-").filter(Boolean);
const derive = (family: string, values: string[]) => values.filter(Boolean).map((value) => `${family}_${value}`);

function merge(list: FunctionList, ids: string[]): FunctionList {
  return { ...list, functionList: [...new Set([...list.functionList, ...ids])] };
}
