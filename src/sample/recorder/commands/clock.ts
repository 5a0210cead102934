import { areWholeNumbers } from "../fields.ts";
import type { Commands, Memory } from "../vehicle.ts";

/** How far each vehicle's clock is ahead of UTC, in ms; at first as far as its zone. */
const leads = new WeakMap<Memory, number>();
const FIRST_LEAD = 5 * 3_600_000;

export const commands: Commands = {
  $SYSTEMTIME: {
    // What is stored: date pattern, time source and zone. The time runs on by itself.
    record: "$SYSTEMTIME,0,2,0,5,0;",
    query(_, memory) {
      const now = new Date(Date.now() + (leads.get(memory) ?? FIRST_LEAD));
      const time = now.toISOString().split(/\D/, 6).map(Number);
      return `$SYSTEMTIME,${[...time, ...memory.fields("$SYSTEMTIME")]};`;
    },
    set(fields, memory) {
      if (!areWholeNumbers(fields, 11)) return false;
      const [year = 0, month = 0, day, hour, minute, second] = fields.map(Number);
      const time = Date.UTC(year, month - 1, day, hour, minute, second);
      if (year < 2000 || year > 2099 || Number.isNaN(time)) return false;
      leads.set(memory, time - Date.now());
      memory.write("$SYSTEMTIME", fields.slice(6));
      return true;
    },
  },
  $CALIBRATIONTIMETYPE: "$CALIBRATIONTIMETYPE,No*0,BD*1,GNSS*2,Server*3,NTP*4;",
  $DST: "$DST,0,2,4,0,120,9,4,0,180;",
};
