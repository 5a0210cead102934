/*
 * Builds the commands of two one-wire temperature buses with the same function. Each sensor has a
 * record of its own in memory, under the get name and its number; the table, the single query and
 * the setting meet there. The probes are fixed and supply the temperatures by ID.
 */
import type { Commands } from "../vehicle.ts";

interface Bus {
  table: string;
  get: string;
  set: string;
  search: string;
  separator: string;
  /** What the probes on the wire measure, by their IDs. */
  probes: Record<string, string>;
  /** The settings of each sensor, from number 1 on. */
  sensors: string[];
}

const OUTPUT_COUNT = 2;

function oneWire({ table, get, set, search, separator, probes, sensors }: Bus): Commands {
  // Sensor 1 of the first bus is kept as `$ONEWIRETEMPERAGET_1`.
  const key = (number: string | number) => `${get}_${number}`;
  return {
    ...Object.fromEntries(sensors.map((sensor, index) => [key(index + 1), `${key(index + 1)},${sensor};`])),
    [table]: {
      query(_, memory) {
        const rows = sensors.map((_, index) => {
          const [enabled, id = "", name] = memory.fields(key(index + 1));
          const temperature = enabled === "1" ? probes[id] : undefined;
          // 0 is switched off, 2 has a reading, and 1 is switched on without one: the sensor "Rear
          // door" names an ID that isn't among the probes.
          const state = enabled !== "1" ? 0 : temperature ? 2 : 1;
          // Missing names and temperatures become -1, so the fourth sensor gives `4~~-1~-1~0`.
          return [index + 1, id, name || -1, temperature ?? -1, state].join(separator);
        });
        return `${table},${rows};`;
      },
    },
    [get]: { query: ([number = ""], memory) => `${[get, ...memory.fields(key(number))]};` },
    [set]: {
      set([number = "", ...fields], memory) {
        if (!memory.read(key(number)) || fields.length < 10) return false;
        // The setting brings the chosen output alone; the stored form puts the number of outputs
        // in front, so `1` becomes `2*1`.
        memory.write(key(number), fields.with(8, `${OUTPUT_COUNT}*${fields[8]}`));
        return true;
      },
    },
    [search]: `${search},${Object.keys(probes)};`,
  };
}

export const commands: Commands = {
  ...oneWire({
    table: "$ONEWIRETABLE",
    get: "$ONEWIRETEMPERAGET",
    set: "$ONEWIRETEMPERASET",
    search: "$SEARCHTEMPSENSORLISTV31",
    separator: "~",
    probes: { "28FF4A1C63160312": "-18.5", "28FF07B2A1170455": "4.2", "28FF9D3E52180377": "21.0" },
    sensors: [
      "1,28FF4A1C63160312,Freezer,1,-12.000,1,-25.000,1,2*1,60",
      "1,28FF07B2A1170455,Chiller,1,8.000,1,0.500,0,2*0,60",
      "1,28FF61C0741605A9,Rear door,0,30.000,0,-30.000,0,2*0,120",
      "0,,,0,0.000,0,0.000,0,2*0,60",
    ],
  }),
  ...oneWire({
    table: "$MX740ONEWIRETABLE",
    get: "$MX740TEMPERAGET",
    set: "$MX740TEMPERASET",
    search: "$MX740SEARCHTEMPSENSORLIST",
    separator: "^^",
    probes: { "28FF33D9851704C1": "5.6", "28FFB8206418015E": "19.4" },
    sensors: ["1,28FF33D9851704C1,Trailer,1,10.000,1,2.000,0,2*2,60", "0,,,0,0.000,0,0.000,0,2*0,60"],
  }),
};
