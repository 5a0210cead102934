import { list } from "../../texts.ts";

/** For each AI function: the list of its alarms' names, its algorithm and instance, and the codes in that list's order. */
const table = [
  ["ADAS", "adasNew", "ADAS,0", [0x01, 0x02, 0x03, 0x04]],
  ["DSM1", "dsm1New", "DSM,0", [0x01, 0xfe, 0x02, 0x03, 0x04, 0x05, 0x07, 0x10, 0x1f, 0xfa]],
  ["DSM2", "dsm2", "DSM,1", [0x0a, 0x0c, 0x0d]],
  ["BSD1", "bsd1", "BSD,0", [0x03]],
  ["BSD2", "bsd2", "BSD,1", [0x04]],
  ["BSD3", "bsd3", "BSD,2", [0x05]],
  ["BSD4", "bsd4", "BSD,3", [0x06]],
] as const;

/** The alarms that can be fired by hand, each with the setting that fires it. */
export const manualAlarms = () =>
  table.map(([title, key, unit, codes]) => ({
    title,
    alarms: codes.map((code, position) => ({
      label: list(`AnalogTrigger.${key}`)[position],
      command: `$AIMANUAL,${unit},${code}`,
    })),
  }));
