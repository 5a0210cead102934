/*
 * Holds the video mode and mirroring of the cameras; a mode setting must bring one resolution for
 * each stored camera.
 */
import type { Commands } from "../vehicle.ts";

export const commands: Commands = {
  $CAMERAMODE: {
    record: "$CAMERAMODE,0,1#3:1*2*3*8,2#3:1*2*3*8,3#2:1*2*3*8,4#2:1*2*3*8;",
    /** The video format, then a resolution for each camera. */
    set([format = "", ...resolutions], memory) {
      const [, ...cameras] = memory.fields("$CAMERAMODE");
      if (resolutions.length !== cameras.length) return false;
      // Only the number after "#" changes: resolution 2 turns "1#3:1*2*3*8" into "1#2:1*2*3*8".
      const changed = cameras.map((camera, index) => camera.replace(/#\d+/, `#${resolutions[index]}`));
      memory.write("$CAMERAMODE", [format, ...changed]);
      return true;
    },
  },
  $MIRROR: "$MIRROR,1*0*0,2*0*0,3*0*0,4*1*0;",
};
