/*
 * Feeds literal recorder replies to the two list builders and compares the whole result. The first
 * builds a list from scratch; the second extends a known one, so the cases also show what must
 * stay untouched. Both are pure functions, hence no setup.
 */
import { describe, expect, test } from "vitest";
import { extendList, type FunctionList, startList } from "./functionList.ts";

test("A list begins with the application type's ids, and functions with several pages are split", () => {
  const reply = "$SUPPORTFUNCTION,1,58,62,162,311,580,340;";
  const own = "1,58_1,58_2,62_1,62_2,162,311_1,311_2,311_9,580";

  // Application type 1 has its own leading ids and drops 340; type 3 below keeps it. In both, 58
  // becomes 58_1 and 58_2 in the place where it stood.
  expect(startList(reply, 1).functionListStr).toBe(`02,05,09,010,${own}`);
  expect(startList(reply, 3).functionListStr).toBe(`00,01,06,07,08,02,03,04,05,${own},340`);
  expect(startList("$SUPPORTFUNCTION;", 1).functionList).toEqual(["02", "05", "09", "010"]);
});

describe("A follow-up reply adds", () => {
  // The known 206_24 is there to show that an id isn't added twice.
  const known: FunctionList = { functionList: ["1", "206_24"], functionListStr: "1", runStatusList: ["7"] };
  /** A "$SYSTEMINFO" reply with the given fields 19 and 20. */
  const info = (...last: string[]) => `${["$SYSTEMINFO", ...Array(19).fill("x"), ...last].join(",")};`;

  // In the first row the parts after the stars are 23, 24, 23 and nothing: 24 is known, the second
  // 23 is a duplicate, the empty one is dropped, so only 206_23 is new. A reply with fewer than
  // two fields gives the "null" id even if its one field holds a value. A row without a third
  // entry expects the run states to stay as they were.
  test.each<[reply: string, added: string[], runStatusList?: string[]]>([
    ["$IOSIGNALTYPEV3,1*23,2*24,3*23,4;", ["206_23"]],
    ["$IOSIGNALTYPEV3,1*23;", ["206_null"]],
    ["$IOSIGNALTYPEV3;", ["206_null"]],
    ["$UARTSET,a~49*50~x,b~50~y,c;", ["211_49", "211_50"]],
    ["$UARTSET,a~49~x;", ["211_null"]],
    ["$AIINFO,1*1,1*2;", []],
    ["$WIFILIST,1,2;", []],
    [info("a*1-0-1", "b*ADAS-DMS-BSD2-XYZ"), ["117_2", "117_0", "117_4"], ["1", "0", "1"]],
    [info("a*1"), [], ["1"]],
    [info("a", "b"), [], []],
    [info(), ["117_null"], []],
    [info("", "b*ADAS"), ["117_null"], []],
  ])("%s", (reply, added, runStatusList = ["7"]) => {
    // The joined string stays "1" throughout, because derived ids go only into the array.
    expect(extendList(known, reply)).toEqual({
      functionList: ["1", "206_24", ...added],
      functionListStr: "1",
      runStatusList,
    });
  });
});
