/*
 * Sets the tool's start address and checks which server entries getDisabledStatus takes for the
 * tool's own platform.
 */
import { expect, test } from "vitest";
import { startQuery } from "../../startQuery.ts";
import { getDisabledStatus } from "./ownPlatform.ts";

// Port 6337 becomes 6339 and then 8339, while 9337 becomes 9339. The digits in the host "fleet337"
// stay untouched.
test.each([
  ["host:6337", "host", "8339", true],
  ["host:8337", "host", "8339", true],
  ["host:8339", "host", "8339", true],
  ["host:9337", "host", "9339", true],
  ["fleet337:6337", "fleet337", "8339", true],
  ["host:6337", "host", "6337", false],
  ["host:6337", "other", "8339", false],
  ["host", "host", "", false],
  [undefined, "", "", false],
])("with the platform %s the entry %s:%s is its own: %s", (url, address, port, isOwn) => {
  startQuery.url = url;
  expect(getDisabledStatus(address, port)).toBe(isOwn);
});
