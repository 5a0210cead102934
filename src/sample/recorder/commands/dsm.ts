/*
 * Simulates the calibration of the driver camera: the seat's side, the rectangle around the driver
 * and the angles of the face. The stored side selects which rectangle is shown or replaced, so it
 * must be set before the rectangle. Both the plain command and the JSON setting of DSM1 lead to
 * `calibrateFace`, which writes the same angles each time.
 */
import type { Algorithms } from "../algorithms.ts";
import { areWholeNumbers } from "../fields.ts";
import type { Commands, Memory } from "../vehicle.ts";

/** The driver rectangle of left-hand drive, right-hand drive and a central seat, until one is stored. */
const rectangles = [
  ["640*0", "1280*0", "1280*360", "640*360"],
  ["0*0", "640*0", "640*360", "0*360"],
  ["400*80", "880*80", "880*480", "400*480"],
];

const sideOf = (memory: Memory) => Number(memory.fields("$DRIVERPOSITION")[0]);

/**
 * Each side has its own stored rectangle, so switching to another side and back brings the earlier
 * one back.
 */
function rectangleOf(memory: Memory) {
  const stored = memory.fields(`$DRIVERAREA${sideOf(memory)}`);
  return stored.length > 0 ? stored : (rectangles[sideOf(memory)] ?? []);
}

/** Whoever asks, the recorder measures the face itself. */
function calibrateFace(memory: Memory) {
  memory.write("$DSMANGLES", ["-12.480213", "4.105377"]);
  return true;
}

export const commands: Commands = {
  $DRIVERPOSITION: {
    record: "$DRIVERPOSITION,0;",
    query: (_, memory) => `$DRIVERPOSITION,${sideOf(memory)},${rectangleOf(memory)};`,
    set([side = ""], memory) {
      // The keys of the array are "0", "1" and "2", exactly the sides that have a rectangle.
      const isKnown = Object.keys(rectangles).includes(side);
      if (isKnown) memory.write("$DRIVERPOSITION", [side]);
      return isKnown;
    },
  },
  $NEWDSMCALIBRATION: {
    /** Without numbers the rectangle stays. */
    set(fields, memory) {
      // An empty setting is taken without writing anything; any other list that fails the check is
      // refused.
      if (!areWholeNumbers(fields, 8)) return fields.length === 0;
      // Pairs the eight numbers into corners, so that 640,0,1280,0,… is stored as "640*0",
      // "1280*0" and so on, the form of `rectangles`.
      const corners = [0, 2, 4, 6].map((place) => fields.slice(place, place + 2).join("*"));
      memory.write(`$DRIVERAREA${sideOf(memory)}`, corners);
      return true;
    },
  },
  $DSMCALIBRATION: { set: ([slot], memory) => (slot === "DSM1" ? calibrateFace(memory) : slot === "DSM2") },
  $DSMAUTOCALIB: "$DSMAUTOCALIB,1;",
};

export const algorithms: Algorithms = {
  DSM1: {
    get(asked, memory) {
      if ("GetAlarmArea" in asked) {
        const corners = rectangleOf(memory).map((corner) => corner.split("*").map(Number));
        return { GetAlarmArea: "", AlarmArea: corners.map(([x, y]) => ({ x, y })) };
      }
      // An empty list of angles gives 0 for both.
      const [fDmsYaw = 0, fDmsPitch = 0] = memory.fields("$DSMANGLES").map(Number);
      return "GetDmsCalib" in asked ? { GetDmsCalib: "", fDmsYaw, fDmsPitch } : null;
    },
    // The values that come with the key aren't used; without the key nothing is calibrated and the
    // setting is refused.
    set: (values, memory) => "SetDmsCalib" in values && calibrateFace(memory),
  },
};
