/*
 * Supplies one plain record without query or set code.
 */
import type { Commands } from "../vehicle.ts";

export const commands: Commands = {
  $COORDINATE: "$COORDINATE,43.238,0,76.945,0;",
};
