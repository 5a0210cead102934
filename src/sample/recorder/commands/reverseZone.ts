/*
 * Supplies one plain record of eight pairs of numbers.
 */
import type { Commands } from "../vehicle.ts";

export const commands: Commands = {
  $REARZONEPOS: "$REARZONEPOS,92*540,612*540,142*440,562*440,192*340,512*340,242*240,462*240;",
};
