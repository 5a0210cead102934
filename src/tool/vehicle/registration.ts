import { setting } from "../kit/command.ts";

/** The places in the "$BUS" record, which pages hold as the list of its fields. */
export const field = { device: 0, terminal: 1, plate: 2, colour: 3, area: 4, maker: 5, vin: 6, kind: 7, engine: 8 };

const OTHERS = 9;
/** The codes of the plate colours, in the order of their texts. */
export const colourCodes = [1, 2, 3, 4, 5, 6, 7, OTHERS];

/** Every code from 8 on means "Others"; one that is no number goes back as it came. */
function readColour(code = ""): string {
  const number = Number(code);
  return Number.isNaN(number) ? code : String(number >= 8 ? OTHERS : number);
}

/** Nothing without the two numbers and the plate, which every edition shows. */
export function readRegistration(fields: string[]): string[] | undefined {
  if (fields.length <= field.plate) return undefined;
  if (fields.length === field.colour) return fields;
  return fields.toSpliced(field.colour, 1, readColour(fields[field.colour]));
}

/** A field that was typed behind the end of a short record leaves empty ones before it. */
export const registrationSetting = (command: string, record: readonly string[]) =>
  setting(
    command,
    Array.from(record, (value) => value ?? ""),
  );

/** The id under which the platform will know a terminal number; none when that is the present one. */
export const newDeviceId = (terminal: string, deviceId: string) =>
  [deviceId, `0${deviceId}`].includes(terminal) ? undefined : terminal.replace(/^0/, "");
