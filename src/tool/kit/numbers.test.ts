import { expect, test } from "vitest";
import { keepDecimal } from "./numbers.ts";

test("a number text is cut behind its point", () => {
  expect(["12.345", "-20.75", "3.", "25", ""].map((text) => keepDecimal(text, 2))).toEqual([
    "12.3",
    "-20.7",
    "3.",
    "25",
    "",
  ]);
});
