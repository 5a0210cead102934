import { fitsRecord, isOn, sameLength, setting } from "../kit/command.ts";

/** How the recorder dials in to mobile data. */
export interface DialUp {
  enabled: boolean;
  number: string;
  accessPoint: string;
  user: string;
  password: string;
  mtu: string;
  /** Nobody can tell where one value ends and the next begins: only switch and MTU are known. */
  isUnclear: boolean;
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

/** A dial number that may hold a "*", such as "*99***1#" or "*99*1". */
export const dialCode = /^([^#]+#|[*\d]*\d)$/;

/**
 * Splits a group at "*", which a dial number holds too: surplus pieces belong to the number. Where they don't make one,
 * another value holds a "*", and nobody can tell which.
 */
function values(group: string, separator: string, count: number, numberAt: number): string[] | undefined {
  const pieces = group.split(separator);
  const surplus = separator === "*" ? pieces.length - count : 0;
  if (surplus <= 0) return pieces;
  const number = pieces.slice(numberAt, numberAt + surplus + 1).join(separator);
  return dialCode.test(number) ? pieces.toSpliced(numberAt, surplus + 1, number) : undefined;
}

/**
 * Default and current values: the second and the third group of a reply. A value with a comma makes fields of its own, so
 * the current ones are known by the switch that they begin with and the separators between them.
 */
const groupsOf: Record<string, RegExp> = {
  [oldCommand]: /^[^,]*,(.*?),([01]\*(?:.*\*){4}[^,]*)/,
  [newCommand]: /^[^,]*,(.*?),([01]\^\^(?:.*?\^\^){4}[^,]*)/,
};

export function readDialUp(command: string, fields: string[]): DialUp | undefined {
  const separator = separatorOf[command];
  if (separator === undefined || fields.length < 3) return;
  const [, defaultGroup = "", current = ""] = groupsOf[command]?.exec(fields.join(",")) ?? fields;
  const pieces = values(current, separator, 6, 1);
  const all = current.split(separator);
  const received = pieces ?? all.toSpliced(1, all.length - 2, "", "", "", "");
  const [enabled, number = "", accessPoint = "", user = "", password = "", mtu = "", ...rest] = received;
  const defaults = values(defaultGroup, separator, 4, 0) ?? [];
  const texts = { number, accessPoint, user, password, mtu, rest };
  return { enabled: isOn(enabled), ...texts, isUnclear: !pieces, received, defaults };
}

export function dialUpSetting(command: string, dial: DialUp): string[] | null {
  if (dial.isUnclear) return null;
  const texts = [dial.accessPoint, dial.user, dial.password, dial.mtu, ...dial.rest];
  // They come back in a group, where only a dial code may hold a "*" that separates.
  const joined = command === oldCommand && dialCode.test(dial.number) ? texts : [dial.number, ...texts];
  if (!joined.every((text) => fitsRecord(text, separatorOf[command] ?? ""))) return null;
  return setting(command, sameLength(dial.received, [dial.enabled, dial.number, ...texts]));
}

/** The recorder's defaults in place of the user's values; switch and MTU stay. */
export function withDefaults(dial: DialUp): DialUp | undefined {
  if (dial.defaults.length !== 4) return;
  const [number = "", accessPoint = "", user = "", password = ""] = dial.defaults;
  return { ...dial, number, accessPoint, user, password, isUnclear: false };
}
