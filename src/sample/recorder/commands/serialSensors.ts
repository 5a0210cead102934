/*
 * Answers for the sensors on the vehicle, such as fuel tanks, weight, tyres and drum rotation.
 * Some queries work out their answer from a record that another command sets, as the tyre table
 * does from the tyre settings. The tyre sensor search and its state poll share the memory entry
 * `pairing`.
 */
import type { Commands } from "../vehicle.ts";

const tanks = [
  "1~1~15~4~400~4095~0~62.5~250~0~2~0~25*100~50*100~75*100~100*100",
  "0~2~10~2~200~1023~0~31~124~0~0~0~25*100~50*100",
];

const tyres = ["Front left", "Front right", "Rear left", "Rear right"];

export const commands: Commands = {
  $OILPARAMV3: {
    record: `$OILPARAMV3,${tanks};`,
    /** One tank at a time, without its two readings. */
    set(fields, memory) {
      const all = memory.fields("$OILPARAMV3");
      const index = all.findIndex((tank) => tank.split("~")[1] === fields[1]);
      if (index < 0 || fields.length < 10) return false;
      const readings = all[index]?.split("~").slice(7, 9) ?? [];
      const pairs = fields.slice(10).filter(Boolean);
      // The stored tank has the two readings at places 7 and 8, so field 7 of the setting lands at
      // place 9. An empty field 6 becomes 0, and the pairs at the end start at place 12.
      all[index] = [...fields.slice(0, 6), fields[6] || "0", ...readings, ...fields.slice(7, 10), ...pairs].join("~");
      memory.write("$OILPARAMV3", all);
      return true;
    },
  },
  $OILLISTPARAM: "$OILLISTPARAM,4,0,1,2,3;",
  $GASOLINETYPE: "$GASOLINETYPE,1;",

  $WEGIHTCAL: "$WEGIHTCAL,500,0,1800,6000,3100,12000;",
  $PREWEIGHT: {
    record: "$PREWEIGHT,0;",
    query(_, memory) {
      const count = Math.floor(memory.fields("$WEGIHTCAL").length / 2);
      return `$PREWEIGHT,wegihtWithUart*AD1*AD2,${memory.fields("$PREWEIGHT")},2154.37,7635.55,${count};`;
    },
  },

  $YUNTAIPARAM: "$YUNTAIPARAM,1*9600*8*1*0*0*1*0,2*2400*8*1*0*1*2*0;",

  $TPMSPARAMV3: {
    record: `$TPMSPARAMV3,2,${tyres.map((name, index) => `${index + 1}*1*${name}*700*950*-20*85*1*1*1`)};`,
    /** The count of alarm outputs in front isn't part of the setting. */
    set(records, memory) {
      memory.write("$TPMSPARAMV3", [...memory.fields("$TPMSPARAMV3").slice(0, 1), ...records]);
      return true;
    },
  },
  $TPMSTABLE: {
    query(_, memory) {
      const rows = memory
        .fields("$TPMSPARAMV3")
        .slice(1)
        .map((record, index) => {
          const [number, , name] = record.split("*");
          // The last two values depend on the row alone: the third tyre gives 834 and 33.
          return [number, name, 820 + 7 * index, 31 + index].join("*");
        });
      return `$TPMSTABLE,${rows};`;
    },
  },
  /** A search finds its sensor at the third poll. */
  $SEARCHTPMSSENSORV31: {
    query([number], memory) {
      memory.write("pairing", ["1", "1", "2"]);
      return `$SEARCHTPMSSENSORV31,${number};`;
    },
  },
  $TPMSSENSORPAIRSTATEV31: {
    query(_, memory) {
      // Takes the next state off the list, so the polls after a search give 1, 1 and 2. An empty
      // list counts as 0.
      const [state = "0", ...coming] = memory.fields("pairing");
      memory.write("pairing", coming);
      return `$TPMSSENSORPAIRSTATEV31,${state};`;
    },
  },

  $ROTATESENSOR: {
    record: "$ROTATESENSOR,1,0,0,5;",
    /** The drum turns forward, which a sensor with inverted logic sees the other way round. */
    query(_, memory) {
      const fields = memory.fields("$ROTATESENSOR");
      const [enabled, , inverted] = fields;
      // Switched off gives 0 whatever the logic; otherwise 2 when inverted and 1 when not.
      return `$ROTATESENSOR,${fields},${enabled === "0" ? 0 : inverted === "1" ? 2 : 1};`;
    },
  },
};
