/*
 * Describes the digital inputs of the recorder and of a second unit, whose records differ in their
 * separator. `inputRecords` builds the initial record and its setting from one list, so the number
 * of inputs stays fixed: eight for "$IOINFO" and three for "$MX740IOINFO".
 */
import type { Command, Commands } from "../vehicle.ts";

/** The records are given with "~". The count of video channels in front isn't part of the setting. */
const inputRecords = (name: string, separator: string, records: string[]): Command => ({
  record: `${name},4,${records.join(",").replaceAll("~", separator)};`,
  set(fields, memory) {
    // A single input without exactly 16 parts has the whole setting refused before anything is
    // written. The parts are counted at the command's own separator, so "~" in a "$MX740IOINFO"
    // setting fails.
    if (fields.length !== records.length || fields.some((field) => field.split(separator).length !== 16)) return false;
    // Puts the count back in front, so that a stored setting has the same layout as the initial
    // record.
    memory.write(name, ["4", ...fields]);
    return true;
  },
});

export const commands: Commands = {
  $IOINFO: inputRecords("$IOINFO", "~", [
    "IN1~1~0~0~Brake~1~1~0~0~0~0~0~1~1~0~2",
    "IN2~1~0~4~Reverse~8~1~0~0~0~8~0~1~1~0~2",
    "IN3~1~0~3~Turn right~4~1~0~2~0~0~0~1~1~0~2",
    "IN4~1~0~2~Turn left~2~1~0~2~0~0~0~1~1~0~2",
    "IN5~1~1~0~Front door~3~0~0~5~1~3~1~2~1~0~2",
    "IN6~0~0~0~Rear door~8~0~1~5~1~8~0~1~1~0~2",
    "IN7~1~1~0~Body raised~15~1~0~3~2~9~2~3~5~1~2",
    "IN8~1~0~0~Cover open~9~1~0~10~1~8~0~1~1~0~2",
  ]),
  $IOSIGNALTYPEV3: "$IOSIGNALTYPEV3,1*4,2*5,3*2,4*3,5*15,6*17,7*24,8*23;",
  $IOTYPE: "$IOTYPE,1*1,2*1,3*1,4*1,5*1*0,6*1*0,7*1*0,8*1*0;",
  $SWITCHCHN: "$SWITCHCHN,0*No,1*CH1,2*CH2,3*CH3,4*CH4,5*PollingMode;",
  /** The truck brakes, backs up, and tips its load. */
  $IOSTATE: { states: [0, 1, 3, 2, 0, 128, 192, 128] },

  $MX740IOINFO: inputRecords("$MX740IOINFO", "^^", [
    "IN1~1~0~0~Side door~2~0~0~3~1~2~0~1~1~0~2",
    "IN2~1~1~0~Panic button~15~0~0~0~2~15~2~5~2~3~2",
    "IN3~0~0~0~Horn~0~1~0~0~0~0~0~1~1~0~2",
  ]),
  $MX740IOSIGNALTYPEV3: "$MX740IOSIGNALTYPEV3,1*16,2*21,3*8;",
  $MX740IOSTATE: { states: [0, 1, 3, 1] },

  $VIDEOLOSS: "$VIDEOLOSS,0,0,0,0;",
  $REARCAMERA: "$REARCAMERA,1,4,1,0,60;",
};
