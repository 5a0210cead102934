import type { Queries } from "../../kit/useDevicePage.ts";
import { atStart, t } from "../../texts.ts";

/** The settings of the unit that turns one serial port into three. */
export const mx740Types = atStart(() => [
  t("MX740.comSettings"),
  t("MX740.alarmInput"),
  t("MX740.alarmOutput"),
  t("MX740.temperature"),
  t("MX740.maintenance"),
]);

/** The queries of each kind, with their times in ms. They are the recorder's own, not the unit's. */
export const kindQueries: Queries[] = [
  [
    ["$UARTSET", 0],
    ["$UARTSTATE", 500],
  ],
  [
    ["$IOINFO", 0],
    ["$SWITCHCHN", 1500],
  ],
  [["$ALARMOUT", 0]],
  [["$ONEWIRETABLE", 0]],
  [],
];
