import type { Commands } from "../vehicle.ts";

/** The "$BUS" record of a vehicle with this terminal number and plate. */
export const registration = (terminal: string, plate: string) =>
  `$BUS,${terminal.slice(-7)},${terminal},${plate},2,750000,70111,XTC65115RP1234567,N3,740705-2984117;`;

const CARD = "<EXTIC2";
const DATES = [1, 3];

export const commands: Commands = {
  $BUS: registration("013930412345", "482 KMA 02"),
  $TXTGET: {
    record: `$TXTGET,${CARD},AB 204817,2031-12-31,QC-5520931,2028-6-30,A. Serikov,10427,Almaty Transport Office,男,4star>;`,
    query: ([item], memory) => (item === CARD ? memory.read("$TXTGET") : null),
  },
  $TXTSET: {
    set([item, ...fields], memory) {
      if (item !== CARD || fields.length < 9 || !fields.at(-1)?.endsWith(">")) return false;
      // A card takes its years without the century, and gives them with it.
      const fullYear = (date: string) => date.replace(/^\d+/, (year) => String(2000 + Number(year)));
      memory.write("$TXTGET", [
        CARD,
        ...fields.map((field, place) => (DATES.includes(place) ? fullYear(field) : field)),
      ]);
      return true;
    },
  },
};
