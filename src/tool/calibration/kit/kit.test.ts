/*
 * Checks the pure helpers of the calibration kit with figures small enough to work out by hand:
 * picking, clamping and offsetting points, scaling, JSON in replies, and miles. Points are written
 * as flat numbers that `renderDynamicPoint` pairs, so a change to it reaches inputs and
 * expectations alike.
 */
import { expect, test } from "vitest";
import { calculateOffsetPoints, getClickDrawLine, renderDynamicPoint } from "./points.ts";
import { extractJsonData, getStrIncludeObj } from "./replyJson.ts";
import { adjustCanvasPoints, calculate_scaling_factor, calculateScaledDimensions } from "./space.ts";
import { byLangUnit, convertUnit } from "./units.ts";

const points = (...values: number[]) => renderDynamicPoint(values);

test("the point under a finger is the first of the nearest, strictly inside the range", () => {
  const line = points(0, 0, 30, 0);
  // At 15 both ends are equally far and the first wins; at 16 the second is nearer. A distance of
  // 15 isn't inside a range of 15, and without points the minimum is Infinity.
  const picked = [
    getClickDrawLine(15, 0, line, 20),
    getClickDrawLine(16, 0, line, 20),
    getClickDrawLine(15, 0, line, 15),
  ];
  expect([...picked, getClickDrawLine(0, 0, [], 20)]).toEqual([0, 1, -1, -1]);
});

test("scales", () => {
  expect(calculateScaledDimensions(352, 144, 704, 576)).toEqual({ widthScale: 0.5, heightScale: 0.25 });
  expect([calculate_scaling_factor(640, 480), calculate_scaling_factor(1000, 360)]).toEqual([0.5, 0.5]);
});

test("points keep off the edges", () => {
  expect(adjustCanvasPoints(points(10, 700, 1270, 719), 20)).toEqual(points(20, 700, 1260, 700));
  expect(adjustCanvasPoints(points(0, 0, 640.5, 360.2))).toEqual(points(5, 5, 640.5, 360.2));
});

test("offsets along a line, and none along a point", () => {
  const p1 = { x: 0, y: 0 };
  const centre = { x: 100, y: 100 };
  // The line is 5 long, so 50 along it is a step of 30 and 40.
  expect(Object.values(calculateOffsetPoints(centre, p1, { x: 3, y: 4 }, 50))).toEqual(points(70, 60, 130, 140));
  expect(calculateOffsetPoints(centre, p1, p1, 50)).toEqual({});
});

test("JSON in replies", () => {
  expect(['$A,{"a":{"b":\n1}};', "$A,}{;"].map(extractJsonData)).toEqual(['{"a":{"b":\n1}}', undefined]);
  expect(getStrIncludeObj('$A,{"a":1},{"b":2};')).toEqual([{ a: 1 }, { b: 2 }]);
  // A run ends at the first "}", so a nested record is cut short and doesn't parse.
  for (const text of ['$A,{"a":{"b":1}};', "$A;"]) expect(() => getStrIncludeObj(text)).toThrow();
});

test("miles", () => {
  expect([convertUnit(100, "en"), convertUnit("100km", "en", 1), convertUnit(100)]).toEqual([62.14, 160.93, 100]);
  expect([byLangUnit("km/h", "en"), byLangUnit("km/h", "tw")]).toEqual(["mile/h", "km/h"]);
});
