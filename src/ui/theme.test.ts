/*
 * Measures the shades that `readableShade` gives with a contrast formula of its own, so the test
 * doesn't lean on the luminance the code itself reckons with.
 */
import { expect, test } from "vitest";
import { readableShade } from "./theme.ts";

/** The contrast that accessibility rules measure. */
function contrast(one: string, other: string) {
  const [light = 0, dark = 0] = [one, other]
    .map((color) => {
      const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((place) => {
        const channel = Number.parseInt(color.slice(place, place + 2), 16) / 255;
        return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
      });
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05;
    })
    .sort((a, b) => b - a);
  return light / dark;
}

test("every theme colour becomes readable on white and on the pages' grey, and a dark one stays", () => {
  for (const color of ["#2979ff", "#ff0000", "#00aa00", "#FFCC00", "#ffffff"]) {
    // The grey is darker than white and so the harder case; the upper bound on white keeps shades
    // from turning darker than they need.
    expect(contrast(readableShade(color), "#eef0f4"), color).toBeGreaterThan(4.5);
    expect(contrast(readableShade(color), "#ffffff"), color).toBeLessThan(6);
  }
  // Dark enough already, or not "#rrggbb": both come back unchanged.
  expect(["#003366", "rebeccapurple", ""].map(readableShade)).toEqual(["#003366", "rebeccapurple", ""]);
});
