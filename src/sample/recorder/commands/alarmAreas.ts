import { areWholeNumbers } from "../fields.ts";
import type { Commands } from "../vehicle.ts";

/** The query and the setting of an outline, which starts as these x, y, x, y, … */
const outline = (name: string, corners: number[]): Commands => ({
  [`${name}GET`]: `${name}GET,${corners};`,
  [`${name}SET`]: {
    set(fields, memory) {
      const isWhole = areWholeNumbers(fields, corners.length);
      if (isWhole) memory.write(`${name}GET`, fields);
      return isWhole;
    },
  },
});

export const commands: Commands = {
  ...outline("$CMSALARMCALIB", [480, 200, 800, 200, 1000, 400, 1100, 640, 180, 640, 280, 400]),
  ...outline("$OMALARMCALIB", [500, 160, 780, 160, 940, 640, 340, 640]),
  $OMAIPARAM: "$OMAIPARAM,10;",
};
