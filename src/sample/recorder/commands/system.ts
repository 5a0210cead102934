/*
 * Describes the device and resets its memory. The long records are joined once, when the module
 * loads; the reset runs while a query is answered.
 */
import type { Commands } from "../vehicle.ts";

const functions = [
  1, 3, 6, 10, 12, 13, 17, 19, 20, 22, 23, 31, 36, 39, 41, 42, 43, 45, 49, 50, 58, 62, 65, 127, 202, 203, 204, 209, 211,
  212, 214, 216, 217, 220, 222, 311, 314, 319, 321, 332, 333, 334, 335, 336, 338, 339, 340, 341, 343, 403, 605, 607,
  608, 609, 610,
];

/**
 * The SW entry and `$WEB3VERSION` hold the same version as separate texts, so a new version has to
 * go into both.
 */
const information = [
  "MODEL*AI-MDVR-4",
  "SN*CM02405090012345",
  "HW*V2.1",
  "SW*TVK3.1.4",
  "MCU*V1.0.27",
  "AUTH*1",
  "MAKER*Sample",
  "MODULE*EC20",
  "MODULEVER*EC20CEFAGR06A",
  "IMEI*867698040012345",
  "IMSI*460011234567890",
  "GNSS*GPS/BD",
  "ADASCODE*A4-0012",
  "ADASHW*V1.2",
  "ADASSW*V6.0.3",
  "ADASID*0012345",
  "ADAS*1",
  "DSM*1",
  "AUTHSTATE*1",
  "RUN*ADAS-DSM-HOD-BSD1-BSD2-BSD3-BSD4-PFS-CMS-OM",
  "CUSTOM*DSM-DSM2-HOD-ADAS-BSD1-BSD2-BSD3-BSD4",
];

export const commands: Commands = {
  $WEB3VERSION: "$WEB3VERSION,TVK3.1.4;",
  $SUPPORTFUNCTION: `$SUPPORTFUNCTION,${functions.join(",")};`,
  $SYSTEMINFO: `$SYSTEMINFO,${information.join(",")};`,
  $FACTORYRESET: {
    // Asking is enough to reset: the query form does the work.
    query(_, memory) {
      memory.reset();
      return "$FACTORYRESET,Success;";
    },
  },
};
