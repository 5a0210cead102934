// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { getVersion, readProtocolVersion } from "./firmware.ts";

// Major and minor are joined without a dot, so 3.10.4 gives 310.04. A one-digit patch gets a
// leading zero, and a fourth number is dropped.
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

// The major number is ignored, so 4.0.5 gives 5. A missing minor becomes NaN, fails both
// comparisons and gives 5 too.
test.each([
  ["TVK3.1.4", 6],
  ["TVK3.1.3", 5],
  ["TVK3.1.10", 6],
  ["TVK3.2.0", 6],
  ["TVK4.0.5", 5],
  ["TVK3", 5],
])("version %s calibrates by protocol %i", (version, protocol) => {
  expect(readProtocolVersion(`$WEB3VERSION,${version};`)).toBe(protocol);
});
