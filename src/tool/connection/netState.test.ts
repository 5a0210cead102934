/*
 * Runs fields of a "$NETSTATE" reply through networkRows and serverStates and compares the visible
 * rows and the server states. The expected titles and texts are English, so the language is set
 * before the tests run.
 */
import { beforeAll, expect, test } from "vitest";
import { setLanguage } from "../texts.ts";
import { networkRows, serverStates } from "./netState.ts";

beforeAll(() => setLanguage("en"));

/**
 * The nine fields with a fixed place. They give eight visible rows, because the row of VIDEO is
 * hidden.
 */
const fixed = ["GPS*8", "MOD*9", "WIFI*1", "TYPE*4", "SIM*x", "3G/4G*4", "DIAL*1", "NET*6", "VIDEO*1"];
const rows = (...fields: string[]) =>
  networkRows(fields)
    .filter(({ isHidden }) => !isHidden)
    .map(({ title, value }) => `${title}: ${value}`);

test("fixed fields show their texts, and codes beyond a list its last text", () => {
  // GPS*8 lies beyond its list and takes the last text, while the "x" of SIM is no number and
  // leaves the value empty.
  expect(rows(...fixed)).toEqual([
    "GNSS: Error",
    "WIFI module: Yes",
    "WIFI status: Connected",
    "Module type: LTE",
    "SIM card: ",
    "3G/4G signal: Strong",
    "Dial: Connected",
    "Network type: 5G",
  ]);
  expect(rows()).toEqual([]);
});

test("the satellites stand second when they come last, and the Wi-Fi module stays", () => {
  // JTSVR2*7 stays without a text: from the tenth field on, a code beyond the list doesn't fall
  // back to the last one.
  expect(rows(...fixed, "JTSVR*1", "JTSVR2*7", "SATELLITENUM*9")).toEqual([
    "GNSS: Error",
    "Number of satellites: 9",
    "WIFI module: Yes",
    ...rows(...fixed).slice(2),
    "Ministry standard server 1: Online",
    "Ministry standard server 2: ",
  ]);
  // Here a server follows the count, so the count is added at the end of the rows so far and not
  // moved to the second place.
  expect(rows(...fixed, "SATELLITENUM*9", "JTSVR*0").slice(-2)).toEqual([
    "Number of satellites: 9",
    "Ministry standard server 1: Offline",
  ]);
});

test("server states keep their places", () => {
  expect(serverStates([...fixed, "JTSVR*1", "JTSVR2*", "SATELLITENUM*9", "JTSVR3*4"])).toEqual(["1", "", "4"]);
});
