/*
 * Supplies three plain records without query or set code.
 */
import type { Commands } from "../vehicle.ts";

export const commands: Commands = {
  $MRD860: "$MRD860,3;",
  $MLK530TD: "$MLK530TD,4,57,2;",
  $MX740SYSTEMINFO: "$MX740SYSTEMINFO,0,1,MX24110700318,V1.1,V1.0.12;",
};
