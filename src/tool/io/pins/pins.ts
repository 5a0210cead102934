/*
 * Supplies the sample pins that the connector map shows, grouped as on the connector. `IO_List` is
 * a function, so each call looks up the translated names anew and builds fresh pins; edits to one
 * result don't reach the next.
 */
import { t } from "../../texts.ts";

export interface Pin {
  name: string;
  /** One of `standardModes`, or a fixed function such as "GND". */
  mode: string;
  /**
   * The modes a pin can take, drawn above its lead joined by commas.
   */
  surportMode: string[];
  /** "1": connected. */
  status: string;
  voltage: string;
}

/**
 * Must match the length of the groups below, as `drawGroupCanvas` cuts the flat pin list by this
 * size.
 */
export const GROUP_SIZE = 8;
export const standardModes = ["IN", "OUT", "ADC"];

/**
 * Each default builds on the one before: `pin("GND", 1)` has the mode "GND" and supports just
 * that.
 */
const pin = (name: string, status: 0 | 1, mode = name, surportMode = [mode]): Pin => ({
  name,
  mode,
  surportMode,
  status: String(status),
  voltage: "5V",
});

/** The connector's groups A to D. No command reads them: they are a sample. */
export const IO_List = (): Pin[][] => [
  [
    pin(t("ioManage.ioPowerPlus"), 0, "PWR+"),
    pin(t("ioManage.ioPowerMinus"), 0, "PWR-"),
    pin(t("ioManage.ioIgnition"), 1, "ACC"),
    pin(t("ioManage.ioEmergencyAlarm"), 1, "IN"),
    pin(t("ioManage.ioSpeed"), 1, "IN", ["IN", "OUT"]),
    pin("GND", 1),
    pin("CAN1_H", 0),
    pin("CAN1_L", 1),
  ],
  [
    pin("RS232-RXD1", 0),
    pin(t("ioManage.ioBrake"), 1, "IN"),
    pin("RS232-TXD1", 0),
    pin("1-WIRE", 1),
    pin(t("ioManage.ioSpeed"), 1, "IN"),
    pin("RS485-1_B", 0),
    pin("RS485-1A+", 1),
    pin(t("ioManage.ioSelfCheck"), 1, "ADC", ["IN", "OUT", "ADC"]),
  ],
  [
    pin("RS485-2A+", 1),
    pin("GND", 1),
    pin("RS485-2A-", 0),
    pin("ALARM-OUT", 0),
    pin("RS232-RXD3", 0),
    pin("CAN2_L", 1),
    pin("RS232-TXD3", 1),
    pin("CAN2_H", 1),
  ],
  [
    pin(t("ioManage.ioLeftTurn"), 0, "IN"),
    pin(t("ioManage.ioRearFogBrake"), 1, "OUT", ["IN", "OUT"]),
    pin(t("ioManage.ioRightTurn"), 0, "IN"),
    pin(t("ioManage.ioReverse"), 0, "IN"),
    pin(t("ioManage.ioHighBeam"), 0, "IN"),
    pin(t("ioManage.ioSeatbelt"), 0, "OUT", ["IN", "OUT"]),
    pin(t("ioManage.ioLowBeam"), 0, "IN"),
    pin(t("ioManage.ioDoor"), 0, "IN"),
  ],
];

/**
 * A blank pin with no supported modes, made anew on each call.
 */
export const noPin = (): Pin => ({ name: "", mode: "IN", surportMode: [], status: "0", voltage: "" });

/**
 * 0 gives "A" and 3 gives "D".
 */
export const groupLetter = (group: number) => String.fromCharCode("A".charCodeAt(0) + group);
