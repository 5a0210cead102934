import type { Command, Commands, Memory } from "../vehicle.ts";

const partsOf = (name: string, memory: Memory) => memory.fields(name).map((entry) => entry.split("~"));

/** The ports of the recorder or of its one-to-three unit, and their states. */
function ports(name: string, stateName: string, entries: string[]): Record<string, Command> {
  return {
    [name]: {
      record: `${name},${entries};`,
      /** One port at a time: number, function, baud rate, data bits, stop bits, parity; a fuel type may follow. */
      set([port, active, ...line], memory) {
        const all = partsOf(name, memory);
        const entry = all.find(([number]) => number === port);
        if (!entry || line.length < 4) return false;
        const offered = entry[1]?.split("*").slice(1) ?? [];
        entry.splice(1, 5, [active, ...offered].join("*"), ...line.slice(0, 4));
        memory.write(
          name,
          all.map((parts) => parts.join("~")),
        );
        return true;
      },
    },
    [stateName]: {
      /** What hangs on the ports speaks at 9600 baud and faster: a slower port loses its signal. */
      query(_, memory) {
        const states = partsOf(name, memory).map(([number, codes = "", baud]) => {
          if (codes.startsWith("0*")) return `${number}*-1`;
          return `${number}*${Number(baud) < 9600 ? 2 : 0}`;
        });
        return `${stateName},${states};`;
      },
    },
  };
}

export const commands: Commands = {
  ...ports("$UARTSET", "$UARTSTATE", [
    "1~49*0*1*2*4*13*48*49~9600~8~1~78",
    "2~3*0*1*2*3*17*18*52~9600~8~1~78",
    "3~50*0*1*3*9*13*15*50~115200~8~1~78",
    "4~52*0*1*2*3*17*18*52~9600~8~1~78",
  ]),
  ...ports("$MX740UARTSET", "$MX740UARTSTATE", [
    "1~9*0*1*3*4*9~9600~8~1~78",
    "2~4*0*1*3*4*9~4800~8~1~78",
    "3~0*0*1*3*4*9~115200~8~1~78",
  ]),
};
