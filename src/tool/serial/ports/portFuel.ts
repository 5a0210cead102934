import { setting } from "../../kit/command.ts";
import {
  type FuelSensorType,
  type FuelTankRecord,
  fuelFunction,
  tankListVersion,
  tankTypeSetting,
} from "../fuel/tanks.ts";
import { portSetting, type SerialPortRecord } from "../port.ts";

/** What the recorder has told about fuel sensors so far. */
export interface Fuel {
  tanks?: FuelTankRecord[];
  /** The type of a sensor on a port that no tank names. */
  defaultType?: FuelSensorType;
  accepted: FuelSensorType[];
  /** The port ran a fuel sensor when it was read: that has its type, whatever the recorder accepts. */
  isInUse?: boolean;
}

export const boundTank = ({ tanks }: Fuel, port: string) => tanks?.findLast(({ link }) => link?.port === port);

/** The type of the port's sensor; undefined until the recorder has told it. */
const ownType = (fuel: Fuel, port: string) => boundTank(fuel, port)?.type ?? (fuel.tanks && fuel.defaultType);

/** No port is saved while the recorder may still answer for its type, which goes back with every one. */
export const lacksType = ({ number }: SerialPortRecord, fuel: Fuel, version: number) =>
  version >= tankListVersion && ownType(fuel, number) === undefined;

/** Without an answer, only a port that becomes one for fuel can be saved, with a type that the recorder accepts. */
export const hasNoType = (port: SerialPortRecord, fuel: Fuel, version: number) =>
  port.line.function === fuelFunction && lacksType(port, fuel, version) && (fuel.isInUse || fuel.accepted.length === 0);

/** The settings of one port. They carry a fuel type: a new baud rate must not change the sensor. */
export function portSettings(command: string, port: SerialPortRecord, fuel: Fuel, version: number): string[] | null {
  if (hasNoType(port, fuel, version)) return null;
  const { accepted, isInUse } = fuel;
  const isFuel = port.line.function === fuelFunction;
  const own = ownType(fuel, port.number);
  const isKept = own && (!isFuel || isInUse || accepted.length === 0 || accepted.includes(own));
  const type = isKept ? own : (accepted[0] ?? "0");

  const first = portSetting(command, port, isFuel || version >= 11 ? type : undefined);
  if (!isFuel || version < tankListVersion) return first;
  const tank = boundTank(fuel, port.number);
  const second = tank ? tankTypeSetting(tank, type) : setting("$GASOLINETYPE", [type]);
  return first && second ? [...first, ...second] : null;
}
