/*
 * Checks how `setting` joins fields and when it gives null instead of a command.
 */
import { expect, test } from "vitest";
import { setting } from "./command.ts";

// A plain field may hold "*", since only lists are joined by it. An empty list still leaves its
// comma. With "~" as separator, "a*" is allowed inside a list too.
test.each([
  [setting("$A", ["x*", 1, true]), ["$A,x*,1,1"]],
  [setting("$A", ["x", ["1", "a", false], []]), ["$A,x,1*a*0,"]],
  [setting("$A", [["1", "a*"]], "~"), ["$A,1~a*"]],
  [setting("$A", [["1", "a*"]]), null],
  [setting("$A", [["1", "a,b"]]), null],
  [setting("$A", ["a;"]), null],
])("a typed separator never reaches the recorder: %j", (commands, expected) => {
  expect(commands).toEqual(expected);
});
