import { expect, test } from "vitest";
import { encodeCmd } from "./joinedReplies.ts";

test("joined replies are told apart by their commands", () => {
  const joined = "$OTHER,1;!$JTSVR2,a;x!$JTSVR2,b;!";
  expect(encodeCmd(["$JTNUM", "$JTSVR2", "$NETSTATE"], joined)).toEqual(["$OTHER,1", "$JTSVR2,b", ""]);
});
