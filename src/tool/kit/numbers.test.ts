/*
 * Checks how number texts are cut and how typed text is reduced to one.
 */
import { expect, test } from "vitest";
import { decimalText, keepDecimal } from "./numbers.ts";

test("a number text is cut behind its point", () => {
  expect(["12.345", "-20.75", "3.", "25", ""].map((text) => keepDecimal(text, 2))).toEqual([
    "12.3",
    "-20.7",
    "3.",
    "25",
    "",
  ]);
});

// The first separator stays as a point, further ones go: "2.3.4" becomes 2.34.
test("typed text is reduced to a number", () => {
  expect(["-1,5", "2.3.4", "7-x", "-"].map((text) => decimalText(text, true))).toEqual(["-1.5", "2.34", "7", "-"]);
  expect(decimalText("-4.", false)).toBe("4.");
});
