/*
 * Serves the switches and alarm settings of the AI functions, along with the driving record and
 * some fixed replies. Two tables in memory hold records whose parts are joined by "*", and a
 * record is found by its leading parts. Queries pick records with `find`, and settings go through
 * `update`, which changes an existing record but adds none.
 */
import type { Commands, Memory } from "../vehicle.ts";

const CONTROLS = "$SIMPLIFYAICTRLPARAMGET";
const ALARMS = "$SIMPLIFYAIALARMGET";

/** ADAS, DSM and G-sensor: type, three switches, the counts of cameras, platforms and outputs, and the own camera. */
const controls = ["0*1*1*0*4*4*2*1", "1*1*1*0*4*4*2*2", "9*1*0*0*4*4*2*-1"];

const alarms = [
  "0*1*1*30*3*10*1*5*5*3*1*0*1*0*10",
  "0*2*1*55*2*30*1*5*5*3*1*0*1*0*10",
  "0*3*1*40*3*60*1*5*5*3*1*0*1*0*10",
  "0*4*1*10*4*10*1*5*5*3*5*0*1*1*5",
  "0*31*0*0*3*30*1*3*3*1*1*0*0*0*0",
  "1*1*1*30*3*60*1*5*5*3*2*0*1*0*10",
  "1*254*1*20*4*10*1*5*5*3*3*1*1*1*5",
  "1*2*1*10*3*120*1*5*5*3*2*0*1*0*10",
  "1*3*0*10*2*180*1*5*5*3*2*0*1*0*10",
  "1*4*1*30*3*30*1*5*5*3*3*0*1*0*10",
  "1*7*1*0*3*300*0*3*3*1*2*0*1*0*0",
  "1*250*1*15*3*300*1*5*5*1*2*0*1*0*0",
  "9*1*1*0*2*30*1*5*5*1*1*0*1*0*0",
  "9*2*1*0*2*30*1*5*5*1*1*0*1*0*0",
  "9*3*0*0*1*30*1*5*5*1*1*0*1*0*0",
  "9*22*1*1*2*10*1*10*10*3*15*1*1*1*5",
  "9*23*1*1*3*10*1*10*10*3*15*1*1*1*5",
];

/** Both tables hold the records of all AI functions; these are the ones that begin with the key's parts. */
const find = (memory: Memory, table: string, key: string[]) =>
  memory.fields(table).filter((record) => record.startsWith(`${key.join("*")}*`));

/** Writes the parts over the first ones of the record that shares their key. */
function update(memory: Memory, table: string, parts: string[], keyLength: number) {
  // The key is the type alone for the switches, and type and alarm number for the alarms. `find`
  // ends the key with "*", so "0*3" matches "0*3*1…" but not "0*31*0…".
  const [old] = find(memory, table, parts.slice(0, keyLength));
  if (!old) return false;
  const records = memory.fields(table);
  // Parts that the setting lacks are kept from the old record: 0,1,0,0 over "0*1*1*0*4*4*2*1"
  // gives "0*1*0*0*4*4*2*1". `with` makes a new array, and the record keeps its position in the
  // table.
  memory.write(table, records.with(records.indexOf(old), [...parts, ...old.split("*").slice(parts.length)].join("*")));
  return true;
}

const lastMinutes = [62, 64, 61, 58, 55, 57, 48, 42, 44, 36, 31, 24, 18, 9, 3];
/**
 * The second entry pairs each speed with its minute, from "081411#62" to "081425#3", so the list
 * ends in the minute of the time in front of it.
 */
const drivingRecord = [
  "000127,Daniel Orlov,7712345678,Normal,260108143005",
  ["260108142540", ...lastMinutes.map((speed, minute) => `0814${11 + minute}#${speed}`)].join("^"),
  "1#7712345678#20260107061000#20260107104230^2#7712345678#20260108091500#20260108133512",
  "1,0",
];

export const commands: Commands = {
  [CONTROLS]: {
    record: `${CONTROLS},${controls};`,
    // The record's parts become separate fields in the reply. For a type without a record the
    // reply holds just the type that was asked for.
    query: ([type = ""], memory) => `${CONTROLS},${find(memory, CONTROLS, [type])[0]?.split("*") ?? type};`,
  },
  $SIMPLIFYAICTRLPARAMSET: { set: (fields, memory) => fields.length === 4 && update(memory, CONTROLS, fields, 1) },
  [ALARMS]: {
    record: `${ALARMS},${alarms};`,
    // Type 9 yields five records, still joined by "*". Without a match the reply is the bare name,
    // with no comma after it.
    query: ([type = ""], memory) => `${[ALARMS, ...find(memory, ALARMS, [type])]};`,
  },
  $SIMPLIFYAIALARMSET: {
    // An alarm record has 15 parts and the setting must bring them all, so nothing of the old
    // record remains.
    set([record = ""], memory) {
      const parts = record.split("*");
      return parts.length === 15 && update(memory, ALARMS, parts, 2);
    },
  },

  $FATIGUE: "$FATIGUE,1,0,1,01,3:30,4:0,1:30,2:0;",
  $NIGHTLIMITDRIVETIRED: "$NIGHTLIMITDRIVETIRED,1,22,0,0,6,0,0;",
  $OVERSPEED: "$OVERSPEED,1,1,1,10,85,10,90,5;",
  $NIGHTLIMITOVERSPEED: "$NIGHTLIMITOVERSPEED,1,22,0,0,5,30,0;",

  $ALGWORKMODE: "$ALGWORKMODE,0;",
  $AITESTMODE: "$AITESTMODE,0;",
  $AIMANUAL: { set: ([algorithm = "", ...rest]) => ["ADAS", "DSM", "BSD"].includes(algorithm) && rest.length === 2 },

  $DRIVERECORDINFO: {
    query(_, memory) {
      // Places 2, 6, 7 and 8 of "$BUS", counted from 0. The reply puts the kind before the VIN,
      // unlike the stored order.
      const [, , plate, , , , vin, kind, engine] = memory.fields("$BUS");
      return `$DRIVERECORDINFO,${[plate, kind, vin, engine, ...drivingRecord]};`;
    },
  },
};
