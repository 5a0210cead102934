/*
 * Checks that moving a zone's corners inward by 25 can be reversed exactly, and that points after
 * the fourth stay as they are.
 */
import { expect, test } from "vitest";
import { renderDynamicPoint } from "../kit/points.ts";
import { dealHighModePoint } from "./zones.ts";

const points = (...values: number[]) => renderDynamicPoint(values);

test("the inset of a high camera's zone can be undone", () => {
  const zone = points(100, 600, 200, 300, 1000, 300, 1100, 600, 7, 7);
  const inset = dealHighModePoint(zone, 25, "get", "first");
  expect(inset).toEqual(points(125, 575, 225, 300, 975, 300, 1075, 575, 7, 7));
  expect(dealHighModePoint(inset, 25, "set", "first")).toEqual(zone);
  // Without the group "first" corner 0 moves sideways only, keeping y at 600.
  expect(dealHighModePoint(zone, 25, "get")[0]).toEqual({ x: 125, y: 600 });
});
