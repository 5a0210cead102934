/*
 * Serves a camera's counting zone in two text forms over one stored value. Both settings end in
 * `store`, which keeps the multipoint form, and both queries read through `zoneOf`, so a zone set
 * in one form can be read in the other.
 */
import { areWholeNumbers } from "../fields.ts";
import type { Commands, Memory } from "../vehicle.ts";

/** By camera, in the multipoint form: outline, direction, mode, counting figure. */
const zones = new Map([
  ["2", "200,100,1080,100,1080,620,200,620,0,2,200,360,1080,360"],
  ["4", "120,80,1160,80,1160,640,120,640,1,4,300,80,440,440,840,440,980,80"],
]);

function zoneOf(channel: string, memory: Memory) {
  const stored = memory.fields(`$AJSPFSZONE${channel}`);
  return stored.length > 0 ? stored : zones.get(channel)?.split(",");
}

function store([channel = "", ...zone]: string[], memory: Memory) {
  // Ten leading values and two for each point of the figure: mode 2 needs 14 fields, mode 4 needs
  // 18.
  const mode = Number(zone[9]);
  const isWhole = zones.has(channel) && [2, 4].includes(mode) && areWholeNumbers(zone, 10 + 2 * mode);
  if (isWhole) memory.write(`$AJSPFSZONE${channel}`, zone);
  return isWhole;
}

export const commands: Commands = {
  $AJSPFSINFO: `$AJSPFSINFO,${[...zones.keys()]};`,
  $AJSPFSCALIBGETMULPOINTGET: {
    query([channel = ""], memory) {
      const zone = zoneOf(channel, memory);
      return zone ? `$AJSPFSCALIBGETMULPOINTGET,${zone};` : null;
    },
  },
  $AJSPFSCALIBMULPOINTSET: { set: store },
  /** The older form has the direction last, and of a gate only its two ends. */
  $AJSPFSCALIBGET: {
    query([channel = ""], memory) {
      const zone = zoneOf(channel, memory);
      return zone ? `$AJSPFSCALIBGET,${zone.slice(0, 8)},${zone.slice(10, 12)},${zone.slice(-2)},${zone[8]};` : null;
    },
  },
  $AJSPFSCALIBSET: {
    // Put into the multipoint order: the two ends follow the mode and the direction comes before
    // it. One value too many or too few fails the count of 14.
    set: (fields, memory) => store([...fields.slice(0, 9), ...fields.slice(13), "2", ...fields.slice(9, 13)], memory),
  },
};
