import { atStart, list } from "../texts.ts";

export const columnsCom = ["1", "2", "3", "4"] as const;
export const columnsBps = ["115200", "57600", "38400", "19200", "9600", "4800", "2400", "1200", "300"] as const;
export const columnsDatabits = ["8", "7", "6"] as const;
export const columnsStopbits = ["1", "2"] as const;
export const columnsComStopbits = columnsStopbits;

/** No, odd and even parity: the character codes of N, O and E. */
export const columnsCheckbitsIndex = ["78", "79", "69"] as const;
export const columnsCheckbits = atStart(() => list("ConfigConst.columnsCheckbits"));

/** The name of a parity code, of a serial port ("78") or of a camera's pan and tilt ("0"). */
export function filterABtn(code: string): string {
  const position = columnsCheckbitsIndex.findIndex((port, index) => code === port || code === String(index));
  return columnsCheckbits[position] ?? "";
}

/** What a port may serve: codes 0 to 99, and those from 100 on. */
export const columnCom = atStart(() => list("ConfigConst.columnCom"));
export const newColumnCom = atStart(() => list("ConfigConst.newColumnCom"));
/** All functions of a port; the position is the code. */
export const columnComInfo = () => [...columnCom, ...newColumnCom];

/** Fuel-level sensors by code. */
export const columnOilType = ["TUB", "N08", "PLUG", "ITALON", "GX"] as const;
/** Pan and tilt protocols by code. */
export const columnAgreementType = ["Pelco-D", "Pelco-p", "B01", "Samsung"] as const;
