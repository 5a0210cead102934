/*
 * Supplies the fixed data that the alarm pages show: one flat alarm for the list and its details
 * split into titled sections. Both are functions, so their labels are translated on each call and
 * follow the language loaded at that moment. Every call also returns new objects, so a caller that
 * changes its copy doesn't affect the next one.
 */
import { type ShellText, t } from "../texts.ts";

/**
 * Shared by the alarm's start and the detail section, so that both name the same moment.
 */
const TIME = "2024-05-17 09:41:26";
/**
 * Kept in two parts because the list joins them with ", " and the details with "," alone.
 */
const PLACE = ["76.945465", "43.238949"];

/** The alarm pages have no service behind them: all of them show this one alarm. In the order of the list's rows. */
export const sampleAlarm = () => ({
  deviceId: "013930500131",
  alarmType: t("alarm.forwardCollision"),
  level: t("alarm.levelNumber", { level: 2 }),
  attachNum: "3",
  alarmDetail: "",
  deviceName: "137 BMF 02",
  company: "Steppe Logistics",
  fleet: "Almaty city buses",
  latAndLon: PLACE.join(", "),
  dealer: "dispatcher",
  dealRemark: t("alarm.falseAlarm"),
  dealTime: "2024-05-17 09:45:10",
  uploadTime: "2024-05-17 09:41:28",
  startTime: TIME,
  endTime: "2024-05-17 09:41:31",
});

interface Section {
  /** Stands in the ids of its values. */
  name: string;
  /**
   * A text key that is still to be translated by whoever shows the section, unlike the rows, which
   * already hold finished texts.
   */
  title: ShellText;
  /**
   * Pairs in an array keep the order in which they are written.
   */
  rows: [label: string, value: string][];
}

export const sampleDetails = (): Section[] => [
  {
    name: "alarm",
    title: "alarm.information",
    rows: [
      [t("alarm.deviceName"), "13702"],
      [t("alarm.terminalId"), "013930500131"],
      [t("alarm.alarmType"), t("alarm.forwardCollision")],
      [t("alarm.level"), t("alarm.levelNumber", { level: 1 })],
      [t("alarm.flag"), t("alarm.unavailable")],
      [t("alarm.speed"), "35km/h"],
      [t("alarm.elevation"), "785"],
      [t("alarm.time"), TIME],
      [t("alarm.position"), PLACE.join(",")],
      [t("alarm.speedAhead"), "0 km/h"],
      [t("alarm.pedestrian"), "25m"],
      [t("alarm.departure"), " "],
      [t("alarm.signType"), t("alarm.invalid")],
      [t("alarm.signData"), " "],
    ],
  },
  {
    name: "file",
    title: "page.attachments",
    rows: [
      [t("alarm.recorderId"), "013930500131"],
      [t("alarm.attachNum"), "3"],
      [t("alarm.uploadable"), "3"],
    ],
  },
  {
    name: "carStatus",
    title: "alarm.vehicleState",
    rows: [
      ["ACC", t("alarm.on")],
      [t("alarm.left"), t("alarm.off")],
      [t("alarm.right"), t("alarm.off")],
      [t("alarm.wipers"), t("alarm.off")],
      [t("alarm.brake"), t("alarm.notBraking")],
      [t("alarm.card"), t("alarm.off")],
      [t("alarm.positioning"), t("alarm.located")],
    ],
  },
];
