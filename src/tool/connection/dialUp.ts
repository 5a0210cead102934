import { fitsRecord, isOn, sameLength, setting } from "../kit/command.ts";

/** How the recorder dials in to mobile data. */
export interface DialUp {
  enabled: boolean;
  number: string;
  accessPoint: string;
  user: string;
  password: string;
  mtu: string;
  /** What the recorder keeps behind these, sent back as it came. */
  rest: string[];
  /** All of them, as they came. */
  received: string[];
  /** The recorder's own default for number, access point, user and password. */
  defaults: string[];
}

export const oldCommand = "$DIAL";
/** For firmware from 31.01 on. Its values may hold "*". */
export const newCommand = "$DIALV31";
export const separatorOf: Record<string, string> = { [oldCommand]: "*", [newCommand]: "^^" };

/** Splits a group at "*", which a dial number such as "*99#" holds too: surplus pieces belong to the number. */
function values(group: string, separator: string, count: number, numberAt: number): string[] {
  const pieces = group.split(separator);
  const surplus = separator === "*" ? pieces.length - count : 0;
  if (surplus <= 0) return pieces;
  const number = pieces.slice(numberAt, numberAt + surplus + 1).join(separator);
  return pieces.toSpliced(numberAt, surplus + 1, number);
}

/** The reply holds three groups: factory, default and current values. */
export function readDialUp(command: string, [, defaultGroup, current]: string[]): DialUp | undefined {
  const separator = separatorOf[command];
  if (separator === undefined || defaultGroup === undefined || current === undefined) return;
  const pieces = values(current, separator, 6, 1);
  const [enabled, number = "", accessPoint = "", user = "", password = "", mtu = "", ...rest] = pieces;
  const defaults = values(defaultGroup, separator, 4, 0);
  return { enabled: isOn(enabled), number, accessPoint, user, password, mtu, rest, received: pieces, defaults };
}

export function dialUpSetting(command: string, dial: DialUp): string[] | null {
  const texts = [dial.accessPoint, dial.user, dial.password, dial.mtu, ...dial.rest];
  // They come back in a group, where only the number may hold a "*" that separates.
  const joined = command === oldCommand ? texts : [dial.number, ...texts];
  if (!joined.every((text) => fitsRecord(text, separatorOf[command] ?? ""))) return null;
  return setting(command, sameLength(dial.received, [dial.enabled, dial.number, ...texts]));
}

/** The recorder's defaults in place of the user's values; switch and MTU stay. */
export function withDefaults(dial: DialUp): DialUp | undefined {
  if (dial.defaults.length !== 4) return;
  const [number = "", accessPoint = "", user = "", password = ""] = dial.defaults;
  return { ...dial, number, accessPoint, user, password };
}
