/*
 * Keeps one ADAS calibration in memory and serves it in two forms, as a list of fields and as a
 * JSON object. Both settings end in `store`, which takes the full list or nothing. The values of
 * `camera` have no place in that list, so they are stored under a name of their own and appear in
 * the JSON form alone.
 */
import { type Algorithms, storedValues } from "../algorithms.ts";
import type { Commands, Memory } from "../vehicle.ts";

/** The fields of "$ADASCALIBRATION" under the keys of the JSON form, so that both forms show one calibration. */
const places = {
  fCarWidth: 1,
  fRefCenter: 2,
  fRefTop: 3,
  fCameraHeight: 5,
  nCalibPointX: 9,
  nCalibPointY: 10,
};

const camera = storedValues("$ADASCAMERA", { fCameraDx: 0.003, fCameraFocus: 6, fCarLen: 7500, fDisLen2Tyre: 1400 });

function store(fields: string[], memory: Memory) {
  // `places` reaches index 10, so eleven fields are needed. A point sent as "640*360" has become
  // two fields by now.
  const isWhole = fields.length === 11 && fields.every((field) => /^-?\d+(\.\d+)?$/.test(field));
  if (isWhole) memory.write("$ADASCALIBRATION", fields);
  return isWhole;
}

export const commands: Commands = {
  $ADASCALIBRATION: {
    record: "$ADASCALIBRATION,1,2500,50,300,0,2100,0,0,0,640,360;",
    /** The setting joins the point's x and y by "*". */
    set: (fields, memory) =>
      store(
        fields.flatMap((field) => field.split("*")),
        memory,
      ),
  },
  $NEWCALIBPICANDINFO: "$NEWCALIBPICANDINFO,ADAS,240,680,560,420,1040,680,720,420;",
};

export const algorithms: Algorithms = {
  ADAS: {
    get(_, memory) {
      const fields = memory.fields("$ADASCALIBRATION");
      const values = Object.entries(places).map(([key, place]) => [key, Number(fields[place])]);
      return { GetAdasCalib: "", ...Object.fromEntries(values), ...camera.read(memory) };
    },
    set(values, memory) {
      const fields = memory.fields("$ADASCALIBRATION");
      // A key missing from the JSON becomes "undefined", which `store` refuses; the camera values
      // then stay unchanged too.
      for (const [key, place] of Object.entries(places)) fields[place] = String(values[key]);
      if (!store(fields, memory)) return false;
      camera.write(memory, values);
      return true;
    },
  },
};
