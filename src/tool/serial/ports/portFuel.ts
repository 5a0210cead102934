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
}

export const boundTank = ({ tanks }: Fuel, port: string) => tanks?.findLast(({ link }) => link?.port === port);

/**
 * The settings of one port. They carry a fuel type, which is the port's own where the recorder accepts it: a new baud
 * rate must not change the sensor. So a fuel port can't be saved before the recorder has answered for its type.
 */
export function portSettings(command: string, port: SerialPortRecord, fuel: Fuel, version: number): string[] | null {
  const tank = boundTank(fuel, port.number);
  const own = tank?.type ?? (fuel.tanks && fuel.defaultType);
  const isAccepted = own && (fuel.accepted.length === 0 || fuel.accepted.includes(own));
  const type = isAccepted ? own : (fuel.accepted[0] ?? "0");

  const isFuel = port.line.function === fuelFunction;
  const first = portSetting(command, port, isFuel || version >= 11 ? type : undefined);
  if (!isFuel || version < tankListVersion) return first;
  const second = tank ? tankTypeSetting(tank, type) : setting("$GASOLINETYPE", [type]);
  return own !== undefined && first && second ? [...first, ...second] : null;
}
