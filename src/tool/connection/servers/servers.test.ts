import { expect, test } from "vitest";
import { readServer, readServers, serverSetting } from "./servers.ts";

const answers: Record<string, string> = {
  $JTNUM: "3",
  $JTSVR: "one.example,6339,1,1,0,54,2,0",
  $JTSVR2: "*,0,0,0,0,0,0,0",
  $JTSVR3: "three.example,8339,0,0,5,,0",
  $NETSTATE: "GPS*1,JTSVR*1,JTSVR2*,JTSVR3*4",
};

/**
 * The changes replace single answers. A query without an answer gives one empty field, as
 * splitting an empty text does.
 */
const ask = (changes: Record<string, string> = {}) => {
  const asked: string[] = [];
  const request = async (query: string) => {
    asked.push(query);
    return ({ ...answers, ...changes }[query] ?? "").split(",");
  };
  return { asked, request };
};

test("the servers are read one after the other, and each has its own state", async () => {
  const { asked, request } = ask();
  const servers = await readServers(request);
  expect(asked).toEqual(["$JTNUM", "$JTSVR", "$JTSVR2", "$JTSVR3", "$NETSTATE"]);
  expect(servers.map(({ command, address, state }) => [command, address, state])).toEqual([
    ["$JTSVR", "one.example", "1"],
    ["$JTSVR2", "*", ""],
    ["$JTSVR3", "three.example", "4"],
  ]);
});

// An empty count is falsy and leads to eight queries. The text "0" is truthy, becomes the number
// 0, and the loop doesn't run.
test("a recorder without a count has eight servers, one with none an empty list", async () => {
  const unknown = ask({ $JTNUM: "" });
  expect(await readServers(unknown.request)).toHaveLength(8);
  expect(await readServers(ask({ $JTNUM: "0" }).request)).toEqual([]);
});

// A switch other than on goes back as 0, an empty platform type as 0, and a record of five fields
// doesn't grow to seven.
test.each([
  ["one.example,6339,1,1,0,54,2,0", "one.example,6339,1,1,0,54,2,0"],
  ["a-1.example,1,x,0,9,9,7", "a-1.example,1,0,0,9,9,7"], // codes without a name stay
  ["a,1,1,0,0", "a,1,1,0,0"],
  ["a,1,1,0,0,,0,1,further,fields", "a,1,1,0,0,0,0,1,further,fields"],
])("the record %s goes back as %s", (record, setting) => {
  expect(serverSetting(readServer("$JTSVR2", record.split(",")))).toEqual([`$JTSVR2,${setting}`]);
});

test("an address with a separator is refused", () => {
  expect(serverSetting(readServer("$JTSVR", ["a;b", "1"]))).toBeNull();
});
