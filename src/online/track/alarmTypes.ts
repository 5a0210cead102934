import { t } from "../texts/catalogue.ts";
import type { TrackRecord } from "./track.ts";

/** An alarm type's value is its place here, from 1. */
export const ALARM_TYPES = [
  { field: "alarm", text: "trickPlay.alarmList[0]", id: "alarmContent" },
  { field: "alarmDisk", text: "trickPlay.alarmList[2]", id: "alarmDisk" },
  { field: "gnss", text: "trickPlay.alarmList[1]", id: "gnssAlarm" },
  { field: "alarmVideo", text: "trickPlay.videoLoss", id: "videoAlarm" },
] as const;

export type AlarmOption = { text: string; value: number };

export const countTrackAlarms = (records: TrackRecord[]): AlarmOption[] =>
  ALARM_TYPES.map(({ field, text }, index) => ({
    text: `${t(text)} (${records.filter((record) => record[field]).length})`,
    value: index + 1,
  }));
