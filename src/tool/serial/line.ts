import { atStart, list } from "../texts.ts";

/** What a serial line serves and how it is set, all as the recorder's codes. */
export interface Line {
  function: string;
  baud: string;
  dataBits: string;
  stopBits: string;
  parity: string;
}

/** A line that lacks a value came from a short record, and can't be written back. */
export const isWhole = (line: Line) => Object.values(line).every(Boolean);

/** No application imports this. */
export const columnsCom = ["1", "2", "3", "4"] as const;
export const columnsBps = ["115200", "57600", "38400", "19200", "9600", "4800", "2400", "1200", "300"] as const;
export const columnsDatabits = ["8", "7", "6"] as const;
export const columnsStopbits = ["1", "2"] as const;
/** No application imports this. */
export const columnsComStopbits = columnsStopbits;

/** No, odd and even parity: the character codes of N, O and E. */
export const columnsCheckbitsIndex: readonly string[] = ["78", "79", "69"];
export const columnsCheckbits = atStart(() => list("ConfigConst.columnsCheckbits"));

/** The port's code ("78") of a parity that is given by its position ("0"); any other code stays. */
export const portParity = (code: string) => columnsCheckbitsIndex.find((_, index) => code === String(index)) ?? code;

/** The name of a parity code, of a serial port ("78") or of a camera's pan and tilt ("0"). */
export const filterABtn = (code: string) => columnsCheckbits[columnsCheckbitsIndex.indexOf(portParity(code))] ?? "";

/** What a port may serve: codes 0 to 99, and those from 100 on. */
export const columnCom = atStart(() => list("ConfigConst.columnCom"));
export const newColumnCom = atStart(() => list("ConfigConst.newColumnCom"));
/** All functions of a port; the position is the code. */
export const columnComInfo = () => [...columnCom, ...newColumnCom];
export const functionName = (code: string) => (code && columnComInfo()[Number(code)]) ?? "";
