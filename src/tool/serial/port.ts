import { setting } from "../kit/command.ts";
import { isWhole, type Line } from "./line.ts";

/** One serial port of the recorder or of its one-to-three unit. */
export interface SerialPortRecord {
  number: string;
  line: Line;
  /** The functions that the port can be given, in the recorder's order. */
  offered: string[];
}

/** The ports of a "$UARTSET" or "$MX740UARTSET" reply. A garbled reply has none: the caller keeps what it had. */
export function readPorts(fields: string[]): SerialPortRecord[] | undefined {
  const entries = fields.filter(Boolean);
  if (!entries.every((entry) => entry.includes("~"))) return undefined;
  return entries.map((entry) => {
    const [number = "", codes = "", baud = "", dataBits = "", stopBits = "", parity = ""] = entry.split("~");
    const [active = "", ...offered] = codes.split("*");
    return { number, line: { function: active, baud, dataBits, stopBits, parity }, offered };
  });
}

/** The states of a "$UARTSTATE" or "$MX740UARTSTATE" reply. They belong to the ports by position, not by number. */
export const readStates = (fields: string[]) => fields.filter(Boolean).map((entry) => entry.split("*")[1] ?? "");

/** Whether the port runs the function or can be given it. */
export const supports = ({ line, offered }: SerialPortRecord, code: string) =>
  line.function === code || offered.includes(code);

/** The port of a device: the last that runs one of its functions, else the last that could. */
export const portOf = (ports: SerialPortRecord[], codes: readonly string[]) =>
  ports.findLast(({ line }) => codes.includes(line.function)) ??
  ports.findLast((port) => codes.some((code) => supports(port, code)));

export function portSetting(command: string, { number, line }: SerialPortRecord, fuelType?: string): string[] | null {
  if (!isWhole(line)) return null;
  const { baud, dataBits, stopBits, parity } = line;
  return setting(command, [number, line.function, baud, dataBits, stopBits, parity, ...(fuelType ? [fuelType] : [])]);
}
