/*
 * Simulates the settings of four blind-spot cameras, each with its options, warning zones, alarm
 * ranges and one pair of speeds in memory. The JSON commands reach the first three through
 * `algorithms`, while "$BSDAIPARAM" shows and sets the speeds and the turn-light option. That
 * option is shared, so a change through one command shows in the other. Zones are stored on their
 * own and follow changed options only when a setting asks for new ones.
 */
import { type Algorithm, type Algorithms, storedValues, type Values } from "../algorithms.ts";
import type { Commands } from "../vehicle.ts";

/** The four sides between which the zones lie, each as x, y, x, y. */
const layouts = {
  rightRear: [
    [260, 200, 140, 660],
    [390, 200, 480, 660],
    [520, 200, 820, 660],
    [650, 200, 1160, 660],
  ],
  rightFront: [
    [1140, 660, 1020, 200],
    [800, 660, 890, 200],
    [460, 660, 760, 200],
    [120, 660, 630, 200],
  ],
  fisheye: [
    [120, 720, 1160, 720],
    [200, 540, 1080, 540],
    [280, 380, 1000, 380],
    [360, 220, 920, 220],
  ],
};

/** The zones that the recorder makes for a camera that is installed so. */
function createZones({ nBsdCameraType, nCarDirectionInImage }: Values) {
  // Type 1 wins over the direction. Of the factory cameras BSD2 therefore gets "fisheye", BSD3
  // with direction 1 "rightFront", and the other two "rightRear".
  const sides = layouts[nBsdCameraType === 1 ? "fisheye" : nCarDirectionInImage === 1 ? "rightFront" : "rightRear"];
  const corner = (side: number, end: number) => ({ x: sides[side]?.[2 * end], y: sides[side]?.[2 * end + 1] });
  // Walks around the zone: along one side's first ends, then back along the second ends. Zone 0 of
  // "rightRear" is (260,200), (390,200), (480,660), (140,660). Neighbouring zones share a side, so
  // four sides give three zones.
  const zone = (side: number) => [corner(side, 0), corner(side + 1, 0), corner(side + 1, 1), corner(side, 1)];
  return { nFirstRcPts: zone(0), nSecondRcPts: zone(1), nThirdRcPts: zone(2) };
}

/**
 * The initial objects also decide which keys can be stored later, because `storedValues` drops
 * keys that they lack. A new option must therefore be added here before a setting can change it.
 */
function createCamera(name: string, install: Values) {
  return {
    name,
    options: storedValues(`$${name}OPTIONS`, {
      fCameraHeight: 2200,
      fFirstWarnDistance: 1000,
      fSecondWarnDistance: 2000,
      fThirdWarnDistance: 3000,
      fCameraDx: 0.003,
      fCameraFocus: 2.8,
      ...install,
      nAttachTurnRightLight: 0,
    }),
    zones: storedValues(`$${name}ZONES`, createZones(install)),
    ranges: storedValues(`$${name}RANGES`, {
      nFrontAlarmSpeedLimit: [0, 15],
      nRightAlarmSpeedLimit: [0, 30],
      nLeftAlarmSpeedLimit: [5, 30],
      nBackAlarmSpeedLimit: [0, 10],
    }),
    /** The one range of "$BSDAIPARAM". */
    speeds: storedValues(`$${name}SPEEDS`, { min: 0, max: 30 }),
  };
}

const cameras = [
  [0, 1, 2, 3],
  [1, 0, 1, 2],
  [0, 1, 0, 1],
  [1, 2, 2, 2],
].map(([nBsdCameraType, nBsdInstallDirection, nBsdInstallOffset, nCarDirectionInImage], index) =>
  createCamera(`BSD${index + 1}`, { nBsdCameraType, nBsdInstallDirection, nBsdInstallOffset, nCarDirectionInImage }),
);

const algorithmOf = ({ options, zones, ranges }: ReturnType<typeof createCamera>): Algorithm => ({
  // The asked keys come back in the reply, but stored values replace those of the same name. A
  // request with neither of the two keys gets the options.
  get(asked, memory) {
    if ("SetBsdAlarmSpeedLimit" in asked) return { ...asked, ...ranges.read(memory) };
    if (!("SetBsdCalib" in asked)) return { ...asked, ...options.read(memory) };
    const { nAttachTurnRightLight } = options.read(memory);
    return { ...asked, ...zones.read(memory), nHorizontalLine: -1, nVerticalLine: -1, nAttachTurnRightLight };
  },
  set(values, memory) {
    // One object may carry keys of several parts; each part takes its own and ignores the rest.
    for (const part of [options, zones, ranges]) part.write(memory, values);
    // This must follow the loop, since the zones are made from the options just stored. They
    // replace any points sent in the same setting.
    if ("SetAutoCreateWarnAreaPts" in values) zones.write(memory, createZones(options.read(memory)));
    return true;
  },
});

export const algorithms: Algorithms = Object.fromEntries(cameras.map((camera) => [camera.name, algorithmOf(camera)]));

export const commands: Commands = {
  $BSDCALIBMODE: "$BSDCALIBMODE,0,0;",
  $BSDCHNINFO: "$BSDCHNINFO,BSD1*2*1,BSD2*3*0,BSD3*2*1,BSD4*3*2;",
  $BSDAIPARAM: {
    query(_, memory) {
      // The speeds are shown with one decimal, as in "BSD1*0*0.0*30.0".
      const entries = cameras.map(({ name, options, speeds }) => {
        const { min, max } = speeds.read(memory);
        return [name, options.read(memory).nAttachTurnRightLight, min.toFixed(1), max.toFixed(1)].join("*");
      });
      return `$BSDAIPARAM,${entries};`;
    },
    set([entry = ""], memory) {
      const [number = 0, nAttachTurnRightLight, min, max] = entry.split("*").map(Number);
      // A setting names the camera by number: "2*1*5*40" turns on the light option of BSD2 and
      // sets its speeds to 5 and 40. The numbers 0 and 5 to 9 pass the pattern but find no camera,
      // so nothing is written and the setting is refused.
      const camera = /^\d\*[01]\*\d+\*\d+$/.test(entry) ? cameras[number - 1] : undefined;
      camera?.options.write(memory, { nAttachTurnRightLight });
      camera?.speeds.write(memory, { min, max });
      return camera !== undefined;
    },
  },
};
