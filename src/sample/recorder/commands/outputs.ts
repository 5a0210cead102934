/*
 * Holds the alarm outputs of both units; a setting must name as many outputs as are stored and
 * can't change their pins.
 */
import type { Command, Commands } from "../vehicle.ts";

/** A setting lacks the pins. */
const outputs = (name: string, items: string): Command => ({
  record: `${name},${items};`,
  set(fields, memory) {
    // Pins are matched by position: "2*1*1" as the second item becomes "2*13*1*1", with the pin
    // put in at the first "*".
    const pins = memory.fields(name).map((item) => item.split("*")[1]);
    if (fields.length !== pins.length) return false;
    memory.write(
      name,
      fields.map((item, index) => item.replace("*", `*${pins[index]}*`)),
    );
    return true;
  },
});

export const commands: Commands = {
  $ALARMOUT: outputs("$ALARMOUT", "1*12*0,2*13*2*1"),
  $MX740ALARMOUT: outputs("$MX740ALARMOUT", "1*5*1,2*6*0"),
};
