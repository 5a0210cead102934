/*
 * Runs getVersion over prefixed and bare version texts; "TVK3.1" and "" lack a third number and
 * give "".
 */
import { expect, test } from "vitest";
import { getVersion } from "./version.ts";

test.each([
  ["$WEB3VERSION,TVK3.1.4", "31.04"],
  ["3.1.0", "31.00"],
  ["TVK3.0.11", "30.11"],
  ["TVK3.1.4.7", "31.04"],
  ["TVK3.10.4", "310.04"],
  ["TVK3.1", ""],
  ["", ""],
])("version text %s reads as %s", (text, version) => {
  expect(getVersion(text)).toBe(version);
});
