/** What a recorder remembers: under each name a record "$X,a,b;", as a rule the reply of the command "$X". */
export interface Memory {
  /** What was written last, else what the vehicle came with, else the empty text. */
  read(name: string): string;
  fields(name: string): string[];
  /** Makes the record "$X,a,b;" of the name and the fields. */
  write(name: string, fields: string[]): void;
  /** Back to what the vehicle came with. */
  reset(): void;
}

/**
 * How the vehicle deals with a command. A text alone is the reply at first; a setting "$X,a,b" makes it "$X,a,b;".
 * Where that isn't so, `query` gives the reply (null: none) and `set` whether the setting was taken. Both get the fields
 * behind the name and keep what must last in the memory, so that a parameter file holds it too.
 */
export type Command = string | CommandRow;
export type Commands = Record<string, Command>;

interface CommandRow {
  record?: string;
  query?(fields: string[], memory: Memory): string | null;
  set?(fields: string[], memory: Memory): boolean;
  /** A state that changes: from the query "$X,1" until "$X,0" the vehicle reports these in turn. */
  states?: number[];
}

export interface SampleVehicle {
  /** The reply to a text query; null when the recorder has none. */
  query(text: string): string | null;
  /** Whether the recorder took the setting. */
  set(text: string): boolean;
  /** The next report of each state that was asked for. */
  reports(): string[];
  /** Lays a row over the vehicle's own. `{ query: () => null }` falls silent, `{ set: () => false }` refuses settings. */
  change(name: string, command: Command): void;
  exportFile(): string;
  /** Takes back an exported file and forgets all else; false when it is no such file. */
  importFile(text: string): boolean;
}

const FILE_HEAD = "[UserConfig]";

const files = import.meta.glob<Commands>(["./commands/*.ts", "!./commands/*.test.ts"], {
  eager: true,
  import: "commands",
});

/** From now on the vehicle ignores every so many-th question, as real ones do now and then. */
export function leaveOut(vehicle: SampleVehicle, every: number) {
  const { query } = vehicle;
  let count = 0;
  vehicle.query = (text) => {
    count++;
    return count % every === 0 ? null : query(text);
  };
}

/** A vehicle that answers text commands; the given rows take the place of its own. */
export function createSampleVehicle(changes: Commands = {}): SampleVehicle {
  const commands: Commands = Object.assign({}, ...Object.values(files), changes);
  const written = new Map<string, string>();

  const rowOf = (name: string): CommandRow | undefined => {
    const command = Object.hasOwn(commands, name) ? commands[name] : undefined;
    return typeof command === "string" ? { record: command } : command;
  };

  const memory: Memory = {
    read: (name) => written.get(name) ?? rowOf(name)?.record ?? "",
    fields(name) {
      const [record = ""] = memory.read(name).split(";");
      return record.split(",").slice(1);
    },
    write: (name, fields) => written.set(name, `${[name, ...fields].join(",")};`),
    reset: () => written.clear(),
  };

  /** How often each state that is being watched was reported. */
  const watched = new Map<string, number>();
  function report(name: string) {
    const states = rowOf(name)?.states ?? [];
    const count = watched.get(name) ?? 0;
    watched.set(name, count + 1);
    return `${name},${states[count % states.length]};`;
  }

  return {
    query(text) {
      const [name = "", ...fields] = text.split(",");
      const row = rowOf(name);
      if (row?.query) return row.query(fields, memory);
      if (row?.states && fields[0] === "1") return report(name);
      watched.delete(name);
      return memory.read(name) || null;
    },
    reports: () => [...watched.keys()].map(report),
    set(text) {
      const [name = "", ...fields] = text.split(",");
      const row = rowOf(name);
      if (!row) return false;
      if (row.set) return row.set(fields, memory);
      memory.write(name, fields);
      return true;
    },
    change(name, command) {
      if (typeof command === "string") written.delete(name);
      commands[name] = typeof command === "string" ? command : { ...rowOf(name), ...command };
    },
    exportFile() {
      const names = new Set([...Object.keys(commands), ...written.keys()]);
      const lines = [...names].filter((name) => memory.read(name)).map((name) => `${name}=${memory.read(name)}`);
      return [FILE_HEAD, ...lines, ""].join("\r\n");
    },
    importFile(text) {
      const [head, ...lines] = text.split(/\r?\n/);
      if (head !== FILE_HEAD) return false;
      memory.reset();
      for (const line of lines.filter(Boolean)) {
        const end = line.indexOf("=");
        written.set(line.slice(0, end), line.slice(end + 1));
      }
      return true;
    },
  };
}
