import type { Commands, Memory } from "../vehicle.ts";

/** The fuel sensors on the vehicle and their readings, by address. */
const sensors: Record<string, string> = {
  "D4:36:39:6A:10:2F": "1^312.5*2^14*3^87*4^62",
  "D4:36:39:6A:1B:C4": "1^96.0*2^13*3^94*4^48",
};

/** What a scan beside the vehicle finds: its sensors, and something else. */
export const nearbyDevices = [...Object.keys(sensors), "5C:F3:70:8E:42:09"];

const SLOT_COUNT = 5;
const digitsOf = (mac: string) => mac.replaceAll(":", "").toUpperCase();
const slotsOf = (memory: Memory) => memory.fields("$BLUETOOTHLINK").map((slot) => slot.split("^"));

export const commands: Commands = {
  $BLUETOOTHSUPPORTTYPE: "$BLUETOOTHSUPPORTTYPE,1^^1*Northgauge^2*Tankline,2^^1*Northgauge^2*Tankline;",
  $BLUETOOTHTYPE: "$BLUETOOTHTYPE,1,2;",
  $BLUETOOTHLINK: {
    record: `$BLUETOOTHLINK,1^1^0^${nearbyDevices[0]}^1,0^0^0^^;`,
    /** A setting names its slot by the type that the slot had; -1 asks for a new one. */
    set([enable = "", type = "", oldType, mac = "", vendor], memory) {
      const slots = slotsOf(memory);
      const position = oldType === "-1" ? slots.length : slots.findIndex((slot) => slot[1] === oldType);
      if (position < 0 || position >= SLOT_COUNT || !["0", "1", "2"].includes(type)) return false;
      slots[position] = [enable, type, "0", mac, vendor || "1"];
      memory.write(
        "$BLUETOOTHLINK",
        slots.map((slot) => slot.join("^")),
      );
      return true;
    },
  },
  $BLUETOOTHINFO: {
    query(_, memory) {
      const records = slotsOf(memory)
        .filter(([, type]) => type !== "0")
        .map(([enable, type, , mac = ""]) => {
          const [, readings] = Object.entries(sensors).find(([address]) => digitsOf(address) === digitsOf(mac)) ?? [];
          return [enable, type, mac, ...(enable === "1" && readings ? [1, readings] : [0])].join("~");
        });
      return `${["$BLUETOOTHINFO", ...records]};`;
    },
  },
};
