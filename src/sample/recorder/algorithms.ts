import type { Memory } from "./vehicle.ts";

export type Values = Record<string, unknown>;

/** An AI function whose parameters "$ALGPARAMGET" and "$ALGPARAMSET" carry as a JSON object. */
export interface Algorithm {
  /** The object of the reply to the asked one; null: no reply. */
  get(asked: Values, memory: Memory): Values | null;
  /** Whether the setting was taken. */
  set(values: Values, memory: Memory): boolean;
}

/** By the name in the command. A file of `commands/` adds its own by exporting `algorithms`. */
export type Algorithms = Record<string, Algorithm>;

/** The JSON object that these fields of a command hold together. */
export function parseValues(fields: string[]): Values | undefined {
  try {
    const values: unknown = JSON.parse(fields.join(","));
    return values instanceof Object ? (values as Values) : undefined;
  } catch {
    return undefined;
  }
}

/** A JSON object in the vehicle's memory, which is `initial` until something is written over it. */
export function storedValues<Stored extends Values>(name: string, initial: Stored) {
  const read = (memory: Memory): Stored => ({ ...initial, ...parseValues(memory.fields(name)) });
  return {
    read,
    /** Takes the keys that the object has, and ignores all others. */
    write(memory: Memory, values: Values) {
      const known = Object.entries(values).filter(([key]) => key in initial);
      memory.write(name, [JSON.stringify({ ...read(memory), ...Object.fromEntries(known) })]);
    },
  };
}
