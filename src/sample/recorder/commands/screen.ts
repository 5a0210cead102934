/*
 * Keeps the settings of the recorder's monitor. A setting reads the stored record, replaces the
 * values it was given and writes the record back, so what is left out keeps its old value.
 */
import { areWholeNumbers } from "../fields.ts";
import type { Commands } from "../vehicle.ts";

const upTo = (count: number, first: number) => Array.from({ length: count }, (_, place) => first + place);

/** The recorder's own monitor. */
export const commands: Commands = {
  $SCREENMODE: {
    record: `$SCREENMODE,${upTo(17, 0).join("*")},1,CH1*CH2*CH3*CH4,1,01234567,0,01234,1;`,
    /** Each value goes behind the list of what is offered for it. */
    set(values, memory) {
      if (!areWholeNumbers(values, 4) && !areWholeNumbers(values, 2)) return false;
      const fields = memory.fields("$SCREENMODE");
      // Values belong at the odd places: the first replaces field 1, the second field 3. Two
      // values alone leave fields 5 and 7 as they were.
      for (const [place, value] of values.entries()) fields[place * 2 + 1] = value;
      memory.write("$SCREENMODE", fields);
      return true;
    },
  },
  $PREVIEWMULTI: {
    record: "$PREVIEWMULTI,QUAD*1*1*2*3*4,VSPLIT*6*1*2,HSPLIT*7*1*2,TRIPLE*8*1*2*3,VH*9*3*1*2*4,HH*10*1*3*4*2;",
    set([order = ""], memory) {
      const orders = memory.fields("$PREVIEWMULTI");
      // The number in second place identifies the order, so `quad*1*4*3*2*1` replaces the entry
      // `QUAD*1*1*2*3*4`, in capitals.
      const place = orders.findIndex((held) => held.split("*")[1] === order.split("*")[1]);
      if (place >= 0) memory.write("$PREVIEWMULTI", orders.with(place, order.toUpperCase()));
      return place >= 0;
    },
  },
  $PREVIEWOSD: {
    record: `$PREVIEWOSD,${upTo(21, 1).join("*")},${upTo(21, 1)
      .map((id) => Number(id <= 5))
      .join("#")};`,
    set(fields, memory) {
      const changed = new Map(fields.map((field) => field.split("*") as [string, string]));
      const [ids = "", states = ""] = memory.fields("$PREVIEWOSD");
      // An ID that isn't in the list is dropped; with `6*1` only the sixth state changes.
      const now = ids.split("*").map((id, place) => changed.get(id) ?? states.split("#")[place]);
      memory.write("$PREVIEWOSD", [ids, now.join("#")]);
      return true;
    },
  },
};
