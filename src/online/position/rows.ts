import dayjs from "dayjs";
import { DATE_TIME } from "../../protocol/platform/time.ts";
import { formatDuration } from "../kit/dates.ts";
import type { DecodedRecord } from "../map/record/gpsRecord.ts";
import { type OnlineTexts, t } from "../texts/catalogue.ts";

type Entry = Exclude<keyof OnlineTexts["rtl"], "unit">;

/** A row whose element id is the name of its label. */
export const rtlRow = (id: Entry, value: string | undefined) => ({ id, label: t(`rtl.${id}`), value });

export const stateRow = (record?: DecodedRecord) => ({ ...rtlRow("status", ""), picture: record?.icon });

export const alarmRows = (record?: DecodedRecord) => [
  { id: "alarm", label: t("trickPlay.alarmList[0]"), value: record?.alarm },
  { id: "alarmDisk", label: t("trickPlay.alarmList[2]"), value: record?.alarmDisk },
  { id: "gnss", label: t("trickPlay.alarmList[1]"), value: record?.gnss },
  { id: "alarmVideo", label: t("trickPlay.alarmList[3]"), value: record?.alarmVideo },
];

export function driverRows(record?: DecodedRecord) {
  const { driverName, driverCardTime, driverOperationDuration } = record ?? {};
  return [
    rtlRow("driverName", driverName),
    rtlRow("checkinTime", driverCardTime ? dayjs.unix(driverCardTime).format(DATE_TIME) : ""),
    rtlRow("workTime", driverOperationDuration ? formatDuration(driverOperationDuration) : ""),
  ];
}
