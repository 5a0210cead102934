/*
 * Pins down the geometry of the lanes: where they start, how far each point may be dragged and
 * which heights a protocol's band accepts. Points 0 and 1 make the left lane, 2 and 3 the right
 * one, with the odd ones on the upper row at y 490.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { calculateScaledDimensions, toCalibration } from "../kit/space.ts";
import {
  bandObjection,
  calculateIntersection,
  type Lanes,
  moveDrawVertexRound,
  placeLanes,
  readLanes,
} from "./lanes.ts";

const none = readLanes("$NEWCALIBPICANDINFO,ADAS,5,-12,5,5,5,5,5,5;") as Lanes;
const lanesAt = (...xs: number[]) => xs.map((x, index) => ({ x, y: index % 2 ? 490 : 650 })) as Lanes;

test("the default lanes lie on the guide rows and meet in the same place at any size", () => {
  const placed = placeLanes(none, calculateScaledDimensions(1280, 720));
  expect(placed.map(({ x, y }) => `${x.toFixed(2)} ${y}`)).toEqual([
    "220.39 650",
    "436.34 490",
    "1096.41 650",
    "893.81 490",
  ]);
  // The rows above close in by about 2.616 for each step up; the gap of 457.47 at y 490 is gone
  // after 174.9, at y 315. The other canvas size must give the same point once it is taken back to
  // calibration space.
  const scaleObj = calculateScaledDimensions(844, 390);
  const { x, y } = toCalibration(calculateIntersection(placeLanes(none, scaleObj)), scaleObj);
  expect([x, y].map(Math.trunc)).toEqual([672, 315]);
});

test.each(["1,2,3,4,5,6,7", "1,2,3,4,5,6,7,x"])("%s are no lanes", (values) => {
  expect(readLanes(`$NEWCALIBPICANDINFO,ADAS,${values};`)).toBeUndefined();
});

// A lane's two ends keep 16 apart in x, as 284 against 300, and the upper points keep 9 apart, as
// 491 against 500.
test.each([
  [0, 284, 285],
  [1, 116, 115],
  [1, 491, 492],
  [2, 516, 515],
  [3, 684, 685],
  [3, 309, 308],
])("point %i moves to x %i, not to %i", (index, allowed, refused) => {
  const lanes = lanesAt(100, 300, 700, 500);
  expect(moveDrawVertexRound(lanes, index, allowed)[index]).toEqual({ ...lanes[index], x: allowed });
  // A refused move returns the very same lanes, not an equal copy.
  expect(moveDrawVertexRound(lanes, index, refused)).toBe(lanes);
});

// 0 stands for a point above the band, 1 for one below it, and undefined for no objection; the
// edges 180, 260 and 460 still belong to the band.
test.each([
  [6, [179.9, 180, 480.9, 481]],
  [5, [259.5, 260, 460, 460.5]],
] as const)("the band of protocol %i", (version, heights) => {
  expect(heights.map((y) => bandObjection({ x: 0, y }, version))).toEqual([0, undefined, undefined, 1]);
});

test("after any drags the lanes meet above the upper row", () => {
  const random = seededRandom(6);
  let lanes = lanesAt(100, 300, 700, 500);
  for (let round = 0; round < 5000; round++) {
    // The targets run from -60 to 1340, so many of them are out of reach and have to be refused.
    // The seed makes a failing run repeatable.
    lanes = moveDrawVertexRound(lanes, Math.floor(random() * 4), random() * 1400 - 60);
    const { x, y } = calculateIntersection(lanes);
    expect(x > lanes[1].x && x < lanes[3].x && y < 490).toBe(true);
  }
});
