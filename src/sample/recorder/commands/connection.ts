/*
 * Serves the mobile, server and Wi-Fi settings and some fixed states of the connection. Both dial
 * commands and the factory reset work on the one record "dial-up", so a change through any of them
 * shows in the others. The Wi-Fi list isn't stored but made from the networks in "$WIFI" at each
 * query.
 */
import type { Commands, Memory } from "../vehicle.ts";

/** Names of networks travel as three decimal digits for each character. */
const codes = (text: string) => [...text].map((sign) => String(sign.charCodeAt(0)).padStart(3, "0")).join("");

/**
 * Six values, the number that a dial setting must bring too. The second group of a dial reply
 * leaves out the first and the last of them.
 */
const factoryDial = ["1", "*99#", "internet", "", "", "1500"];

/** Both forms of the command show the same values, in three groups of which the last holds the current ones. */
const dialUp = (name: string, separator: string) => ({
  query: (_: string[], memory: Memory) =>
    `${name},${[factoryDial, factoryDial.slice(1, 5), memory.fields("dial-up")].map((group) => group.join(separator))};`,
  set(fields: string[], memory: Memory) {
    // The fields are stored without a separator of their own; `query` puts in "*" or "^^" when it
    // builds the reply.
    if (fields.length !== 6) return false;
    memory.write("dial-up", fields);
    return true;
  },
});

/**
 * Ten parts for each network, joined by "#". `$WIFILIST` relies on the second being the switch and
 * the third the coded name, in which "D" is "068".
 */
const networks = [
  ["0", "1", codes("Depot North"), codes("yard-gate-7"), "1", "0.0.0.0", "0.0.0.0", "0.0.0.0", "1", "0.0.0.0"],
  [
    "0",
    "1",
    codes("Workshop"),
    codes("torque-88"),
    "0",
    "192.168.20.31",
    "255.255.255.0",
    "192.168.20.1",
    "0",
    "8.8.8.8",
  ],
  ["0", "0", "", "", "1", "0.0.0.0", "0.0.0.0", "0.0.0.0", "1", "0.0.0.0"],
].map((network) => network.join("#"));

export const commands: Commands = {
  "dial-up": "dial-up,1,*99#,iot.carrier,veldo,veldo-4711,1500;",
  $DIAL: dialUp("$DIAL", "*"),
  $DIALV31: dialUp("$DIALV31", "^^"),
  $DIALFACTORYRESET: {
    set(_, memory) {
      memory.write("dial-up", factoryDial);
      return true;
    },
  },

  $NETSTATE:
    "$NETSTATE,GPSSTATE*2,WIFIMODULE*3,WIFISTATE*1,MODULETYPE*4,SIMSTATE*1,3G/4G*4,DIALSTATE*1,NETTYPE*3,VIDEOSVR*1,JTSVR*1,JTSVR2*0,SATELLITENUM*11;",

  $JTNUM: "$JTNUM,2;",
  $JTSVR: "$JTSVR,fleet.veldo.example,6339,1,1,1,0,0,0;",
  $JTSVR2: "$JTSVR2,10.40.2.17,8339,0,1,0,54,1,0;",
  $JTPROTOCALV31: "$JTPROTOCALV31,0,1,3,4;",

  $WIFI: {
    record: `$WIFI,${networks};`,
    // A setting separates the parts by "~". They are stored with "#", as in the initial record,
    // because `$WIFILIST` splits there. The sent networks replace the whole list.
    set(fields, memory) {
      memory.write(
        "$WIFI",
        fields.map((network) => network.replaceAll("~", "#")),
      );
      return true;
    },
  },
  $WIFILIST: {
    record: "$WIFILIST,1;",
    query(_, memory) {
      const list = memory.fields("$WIFI").map((network, index) => {
        // The last part of an entry is 1 for a network that is switched off, 2 for the first in
        // the list and 3 for the others. The initial three networks thus show 2, 3 and 1.
        const [, enabled, name] = network.split("#");
        return `${index + 1}#${name}#${enabled === "0" ? 1 : index === 0 ? 2 : 3}`;
      });
      return `$WIFILIST,${memory.fields("$WIFILIST")},1,0,${list};`;
    },
  },
  $WIFISEARCH: `$WIFISEARCH,${codes("Depot North")}#1#2,${codes("Workshop")}#1#3,${codes("Guest: Canteen")}#0#0;`,
  $WIFIAP: `$WIFIAP,1,${codes("TVK-0001234")},${codes("12345678")},192.168.161.1,255.255.255.0,192.168.161.1;`,

  $VIDEOINPUTSTATUS: "$VIDEOINPUTSTATUS,1,1,1,1;",
  $RECORDSTATUS: "$RECORDSTATUS,1,1,1,1;",
};
