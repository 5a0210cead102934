/*
 * Tests the sample vehicle through its text commands: whether its replies open the menu entries,
 * and how it takes, refuses, resets, exports and imports settings. Settings stay in a vehicle's
 * memory, so the tests that use one make their own. The last test looks at the command files
 * themselves.
 */
import { expect, test } from "vitest";
import { router, wifiArray } from "../../shell/edition/routes.ts";
import { extendList, startList } from "../../shell/link/functionList.ts";
import { type Commands, createSampleVehicle } from "./vehicle.ts";

const fields = (record: string | null) => record?.replace(";", "").split(",").slice(1) ?? [];

test("has a function for every menu entry", () => {
  const vehicle = createSampleVehicle();
  let list = { ...startList(vehicle.query("$SUPPORTFUNCTION") ?? "", 1), runStatusList: [] as string[] };
  for (const query of ["$IOSIGNALTYPEV3", "$UARTSET", "$SYSTEMINFO"])
    list = extendList(list, vehicle.query(query) ?? "");
  const entries = [...wifiArray, ...router.flatMap((group) => group.children)];
  // Cutting off the engine is for the platform alone.
  const missing = entries.filter(({ funcId }) => funcId !== "340" && !list.functionList.includes(funcId));
  expect(missing).toEqual([]);
  expect(list.runStatusList).toContain("ADAS");
});

test.each([
  ["$CAMERAMODE,1,0,3,2,2", "$CAMERAMODE", "$CAMERAMODE,1,1#0:1*2*3*8,2#3:1*2*3*8,3#2:1*2*3*8,4#2:1*2*3*8;"],
  ["$IOSIGNALTYPEV3,1*23,2*24", "$IOSIGNALTYPEV3,", "$IOSIGNALTYPEV3,1*23,2*24;"],
])("%s", (setting, query, reply) => {
  const vehicle = createSampleVehicle();
  expect(vehicle.set(setting)).toBe(true);
  expect(vehicle.query(query)).toBe(reply);
  // The reset is sent as a query, not as a setting. A fresh vehicle gives the expected reply, so
  // the test holds no copy of the first records.
  vehicle.query("$FACTORYRESET,3");
  expect(vehicle.query(query)).toBe(createSampleVehicle().query(query));
});

// A row without its own `set` takes any fields, so the first three are refused by their rows.
// "toString" must not find the method that every plain object inherits, which would pass for a
// row.
test.each(["$CAMERAMODE,1,3", "$UARTSET,9,0,9600,8,1,78", "$UARTSET,1,0", "$NOSUCH", "toString"])(
  "refuses %s",
  (setting) => {
    expect(createSampleVehicle().set(setting)).toBe(false);
  },
);

test("a serial port takes its setting and keeps its choices", () => {
  const vehicle = createSampleVehicle();
  // The choices follow the current value: "2~52*a*b~9600" gives a and b.
  const choices = (port?: string) => port?.split("~")[1]?.split("*").slice(1);
  const before = fields(vehicle.query("$UARTSET"));
  vehicle.set("$UARTSET,2,52,115200,8,1,69,0");
  const after = fields(vehicle.query("$UARTSET"));
  expect(after[1]).toMatch(/^2~52\*.*~115200~8~1~69$/);
  expect(choices(after[1])).toEqual(choices(before[1]));
  expect([after[0], after[2], after[3]]).toEqual([before[0], before[2], before[3]]);
});

test("a parameter file brings everything back", () => {
  // The "=" within the note shows that an import splits a line at the first one only. The other
  // vehicle starts with different records, which the file must replace.
  const vehicle = createSampleVehicle({ $NOTE: "$NOTE,a=b;" });
  vehicle.set("$CAMERAMODE,1,0,0,0,0");
  const file = vehicle.exportFile();
  const other = createSampleVehicle({ $NOTE: "$NOTE,c;" });
  other.set("$UARTSET,1,0,9600,8,1,78");
  expect(other.importFile(file)).toBe(true);
  expect(other.exportFile()).toBe(file);
  expect(other.query("$NOTE")).toBe("$NOTE,a=b;");
  expect(other.importFile("")).toBe(false);
});

// The vehicle merges the files into one object, where a later row would silently replace an
// earlier one of the same name.
test("each command has one row", () => {
  const files = import.meta.glob<Commands>(["./commands/*.ts", "!./commands/*.test.ts"], {
    eager: true,
    import: "commands",
  });
  const names = Object.values(files).flatMap((commands) => Object.keys(commands));
  // Keeps each name that occurred before, so a failure shows the doubles: of $A, $B, $A the last
  // remains.
  expect(names.filter((name, index) => names.indexOf(name) < index)).toEqual([]);
});
