import { atStart, t } from "../texts.ts";

/** The settings of the unit that turns one serial port into three. */
export const mx740Types = atStart(() => [
  t("MX740.comSettings"),
  t("MX740.alarmInput"),
  t("MX740.alarmOutput"),
  t("MX740.temperature"),
  t("MX740.maintenance"),
]);
