import type { Commands } from "../vehicle.ts";

/** The voltage and the kind of supply that the recorder measures. */
const measured = ["24.3", "1"];

export const commands: Commands = {
  $POWER: {
    record: `$POWER,2,10.5,11,21,22.5,${measured};`,
    set(fields, memory) {
      if (fields.length !== 5 || !fields.every((field) => /^\d+(\.\d)?$/.test(field))) return false;
      memory.write("$POWER", [...fields, ...measured]);
      return true;
    },
  },
  $SHUTDOWNV3: "$SHUTDOWNV3,1,00:30,0,300,0,31,1*1*08:00*01:30,2*0*18:00*00:30;",
};
