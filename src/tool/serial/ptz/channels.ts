import { sameLength, setting } from "../../kit/command.ts";
import { choices } from "../../kit/rows/choices.ts";
import { columnsCheckbitsIndex, isWhole, type Line, portParity } from "../line.ts";

/** The serial function of a pan and tilt head. */
export const ptzFunction = "2";

/** Pan and tilt protocols by code. */
export const columnAgreementType = choices(["Pelco-D", "Pelco-p", "B01", "Samsung"]);

export interface PtzChannelRecord {
  number: string;
  line: Line;
  protocol: string;
  address: string;
  flowControl: string;
  rest: string[];
}

export function readChannel(record: string): PtzChannelRecord {
  const [number = "", baud = "", dataBits = "", stopBits = "", parity = "", ...behind] = record.split("*");
  const [protocol = "", address = "", flowControl = "", ...rest] = behind;
  const line = { function: ptzFunction, baud, dataBits, stopBits, parity };
  return { number, line, protocol, address, flowControl, rest };
}

/** All channels travel in one setting: the edited one at its position, the others as they came. */
export function channelSetting(records: string[], position: number, channel: PtzChannelRecord): string[] | null {
  const { number, line, protocol, address, flowControl, rest } = channel;
  if (!isWhole(line)) return null;
  // A channel counts its parity 0, 1, 2.
  const place = columnsCheckbitsIndex.indexOf(portParity(line.parity));
  const parity = place < 0 ? line.parity : place;
  const edited = [number, line.baud, line.dataBits, line.stopBits, parity, protocol, address, flowControl, ...rest];
  return setting(
    "$YUNTAIPARAM",
    records.map((record, index) => (index === position ? sameLength(record.split("*"), edited) : record)),
  );
}
