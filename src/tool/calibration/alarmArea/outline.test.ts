/*
 * Checks how an alarm area's corners are placed on the canvas, dragged and handed back to the
 * recorder. Fixed cases pin down the limits of a move, and random drags then confirm that an
 * outline that starts sound stays free of crossings and inside the margin.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { checkLineCross, edgesOf, type Point, pointFields, readPoints } from "../kit/points.ts";
import { calculateScaledDimensions, toCanvas } from "../kit/space.ts";
import { checkDragPoint, placeOutline, storeOutline, updateDragPoint } from "./outline.ts";

const pointsOf = (...values: number[]) => readPoints(values.map(String), values.length / 2) as Point[];
const size = { width: 640, height: 360 };
const square = pointsOf(100, 100, 300, 100, 300, 300, 100, 300);
const six = pointsOf(100, 100, 200, 100, 300, 100, 300, 300, 200, 300, 100, 300);

test("corners go back as they came, at any size, until one is moved", () => {
  const area = pointsOf(333, 217, 1280, 0, 1280, 720, 0, 719);
  for (let width = 300; width < 900; width += 7) {
    const scaleObj = calculateScaledDimensions(width, Math.round((width * 9) / 16));
    const placed = placeOutline(area, scaleObj);
    const store = (points: Point[]) => storeOutline(points, placed, area, scaleObj);
    expect(store(placed)).toEqual(area);
    // `with` keeps the other corners as the same objects, and by that identity `storeOutline`
    // knows them as unmoved. The moved one must survive the scaling to whole units at each width.
    expect(store(placed.with(1, toCanvas({ x: 1200, y: 101 }, scaleObj)))).toEqual(area.with(1, { x: 1200, y: 101 }));
    // The corner 1280, 0 is drawn 20 units in from both edges, yet goes back unchanged above.
    expect(placed[1]).toEqual(toCanvas({ x: 1260, y: 20 }, scaleObj));
  }
});

test("the first corner within 20 pixels is taken, not the nearest", () => {
  const points = pointsOf(100, 100, 110, 100);
  // At 106 the second corner is nearer, 4 against 6 pixels, but the first is taken. At 130 the
  // second is exactly 20 away, which still counts.
  expect([106, 130, 130.01].map((x) => checkDragPoint(points, { x, y: 100 }))).toEqual([0, 1, -1]);
});

// The opposite corner is 300, 300: from 295, 295 it is 7.1 pixels away and refused, from 292, 292
// it is 11.3 and allowed.
test.each([
  ["past the far sides", square, [350, 340], undefined],
  ["onto the opposite corner", square, [295, 295], undefined],
  ["near the opposite corner", square, [292, 292], [292, 292]],
  ["inward", square, [200, 250], [200, 250]],
  ["across an edge", square, [310, 200], undefined],
  ["off the canvas", square, [-50, -9], [12, 12]],
  ["of a bow tie that stays one", pointsOf(100, 100, 300, 300, 300, 100, 100, 300), [110, 100], undefined],
  ["of six onto an edge", six, [150, 300], [150, 300]],
  ["of six across that edge", six, [150, 301], undefined],
])("a move %s", (_, points, [x = 0, y = 0], reached) => {
  const moved = updateDragPoint(points, 0, { x, y }, size);
  expect(pointFields(moved)).toEqual([...(reached ?? [100, 100]), ...pointFields(points.slice(1))]);
});

test.each([[square], [six]])("random drags never cross two edges or leave the canvas", (start) => {
  const random = seededRandom(start.length);
  let points = start;
  let moves = 0;
  for (let round = 0; round < 3000; round++) {
    // Touches reach from -80 to 720 and from -70 to 430, past all four sides, so clamping is
    // exercised too.
    const touch = { x: random() * 800 - 80, y: random() * 500 - 70 };
    const moved = updateDragPoint(points, Math.floor(random() * points.length), touch, size);
    // A refused move returns the same array, so identity tells whether the corner moved.
    if (moved !== points) moves++;
    points = moved;
    const edges = edgesOf(points);
    expect(edges.some((edge) => edges.some((other) => checkLineCross(...edge, ...other)))).toBe(false);
    expect(points.every(({ x, y }) => x >= 12 && x <= 628 && y >= 12 && y <= 348)).toBe(true);
  }
  // Without this, an outline that refused every drag would pass.
  expect(moves).toBeGreaterThan(300);
});
