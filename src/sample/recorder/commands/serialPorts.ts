import type { Commands } from "../vehicle.ts";

const choices = "0*1*2*3*4*9*13*15*17*18*48*49*50*52";

export const commands: Commands = {
  $UARTSET: {
    record: `$UARTSET,${[
      `1~49*${choices}~9600~8~1~78`,
      `2~3*${choices}~9600~8~1~78`,
      `3~50*${choices}~115200~8~1~78`,
      `4~0*${choices}~115200~8~1~78`,
    ].join(",")};`,
    /** One port at a time: number, function, baud rate, data bits, stop bits, parity; a fuel type may follow. */
    set([port, active, ...line], memory) {
      const ports = memory.fields("$UARTSET");
      const index = ports.findIndex((entry) => entry.startsWith(`${port}~`));
      if (index < 0 || line.length < 4) return false;
      ports[index] = [port, `${active}*${choices}`, ...line.slice(0, 4)].join("~");
      memory.write("$UARTSET", ports);
      return true;
    },
  },
};
