import type { Commands } from "../vehicle.ts";

export const commands: Commands = {
  $IOSIGNALTYPEV3: "$IOSIGNALTYPEV3,1*4,2*5,3*2,4*3,5*15,6*17,7*24,8*23;",
  /** 1 asks for a report of the active inputs now and at every change, 0 for no more. */
  $IOSTATE: { query: ([on]) => (on === "1" ? "$IOSTATE,0;" : null) },
};
