/*
 * Checks the geometry of dragging zone sides, without a page: which steps a handle takes or
 * refuses, and where the corners end up. Most tests build four sides from x values, pick a handle
 * by its index and move it by a step. A refused step gives back the very same sides object, which
 * several checks rely on. The cases for the opposite direction are mirror images, and random drags
 * look for crossed sides and for corners that are no longer numbers.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { fisheyeHandles } from "./fisheye.ts";
import { dragHandle, followTouch, type Handle, placeOf } from "./handles.ts";
import { ordinaryHandles } from "./ordinary.ts";
import { compareSlopes, watchedEnds } from "./slopes.ts";
import { mapCorners, type Sides } from "./zones.ts";

const size = { width: 1280, height: 720 };

/** Sides from the x of their two ends; end 0 is at the bottom. */
const upright = (...ends: number[]) =>
  [0, 2, 4, 6].map((place) => [
    { x: ends[place], y: 600 },
    { x: ends[place + 1], y: 200 },
  ]) as unknown as Sides;
/**
 * Side 0 lies furthest right and side 3 furthest left, and all four lean to the right toward the
 * top.
 */
const usual = upright(1000, 1100, 700, 800, 450, 600, 150, 400);
/** The same zones for a camera that looks the other way. */
const mirrored = (sides: Sides) =>
  mapCorners(sides, (_, [side, end]) => {
    // The ends are swapped as well, so here end 0 is at the top: side 0 from 1000,600 to 1100,200
    // becomes 180,200 to 280,600.
    const { x, y } = sides[side][end ? 0 : 1];
    return { x: size.width - x, y };
  });
/**
 * The sides lie level at y 717, 567, 417 and 267, so side 0 is within the margin of the bottom
 * edge at 720.
 */
const across = (...ends: number[]) => mapCorners(upright(...ends), ({ x }, [side]) => ({ x, y: 717 - side * 150 }));

function drag(sides: Sides, handle: Handle | undefined, dx: number, dy = 0) {
  if (!handle) throw new Error("No such handle");
  const { x, y } = placeOf(sides, handle);
  return dragHandle(sides, handle, { x: x + dx, y: y + dy });
}

test("the horizon slides the top ends along their sides, and the foot takes all bottom ends along", () => {
  const handles = ordinaryHandles(1, true, size);
  // Raised by 20 of its height of 400, each top end moves on by a twentieth of its side's lean:
  // 100 gives 5 and 250 gives 12.5. The 9 pixels sideways are ignored.
  expect(drag(usual, handles[0], 9, -20).map(([, top]) => top)).toEqual(
    [1105, 805, 607.5, 412.5].map((x) => ({ x, y: 180 })),
  );
  expect(drag(usual, handles[5], 9, 30).map(([bottom]) => bottom)).toEqual(
    [1000, 700, 450, 150].map((x) => ({ x, y: 630 })),
  );
  // For direction 3 the foot is handle 7 instead of 5, because its ends are numbered the other way
  // round.
  const other = ordinaryHandles(3, true, size);
  expect(drag(mirrored(usual), other[0], 0, -20)).toEqual(mirrored(drag(usual, handles[0], 0, -20)));
  expect(drag(mirrored(usual), other[7], 0, 30)).toEqual(mirrored(drag(usual, handles[5], 0, 30)));
});

const tall = (height: number, bottom = 600) =>
  mapCorners(usual, ({ x }, [, end]) => ({ x, y: end ? bottom - height : bottom }));

// The numbers are the handle's index, dx and dy, and the last column tells whether the step is
// taken. The pairs mark the limits: a horizon may sink at a height of 41 but not of 39, and a side
// may approach a gap of 20 but not of 19. A step of -300 is also taken at 20, so the gap before
// the step decides, not the step's length.
test.each<[string, Sides, number, number, number, boolean]>([
  ["the horizon down, 41 high", tall(41), 0, 0, 1, true],
  ["the horizon down, 39 high", tall(39), 0, 0, 1, false],
  ["the horizon up over a narrow top", upright(1000, 1100, 700, 800, 450, 600, 150, 591), 0, 0, -1, false],
  ["side 0 further over the edge", upright(1265, 1265, 700, 800, 450, 600, 150, 400), 1, 5, 0, false],
  ["side 0 back from the edge", upright(1265, 1265, 700, 800, 450, 600, 150, 400), 1, -15, 0, true],
  ["side 0 short of its crowded corner", upright(1100, 1000, 1090, 800, 450, 600, 150, 400), 1, 10, 0, false],
  ["side 1 toward a gap of 19", upright(1000, 1100, 700, 800, 450, 781, 150, 400), 2, -10, 0, false],
  ["side 1 away from it", upright(1000, 1100, 700, 800, 450, 781, 150, 400), 2, 10, 0, true],
  ["side 1 toward a gap of 20", upright(1000, 1100, 700, 800, 450, 780, 150, 400), 2, -300, 0, true],
  ["side 1 toward an equally steep side", upright(1000, 1100, 700, 800, 690, 790, 150, 400), 2, -1, 0, false],
  ["side 3 toward an equally steep side", upright(1000, 1100, 700, 800, 450, 600, 440, 590), 4, 1, 0, false],
  ["a slanted side 3 over the edge", upright(1000, 1100, 700, 800, 450, 600, 9, 400), 4, -1, 0, false],
  ["an upright side 3 over the edge", upright(1000, 1100, 700, 800, 450, 600, 9, 9), 4, -1, 0, true],
  ["a corner of side 3 over the edge", upright(1000, 1100, 700, 800, 450, 600, 9, 9), 10, -1, 0, false],
  ["a corner toward a gap of 39", upright(1000, 1100, 700, 800, 661, 600, 150, 400), 8, 1, 0, false],
  ["the foot up, 79 high", tall(79), 5, 0, -1, false],
  ["the foot down at the bottom", tall(300, 719), 5, 0, 1, false],
])("an ordinary camera: %s", (_, sides, index, dx, dy, isTaken) => {
  // Handles above 4 exist just in the advanced mode. A refusal is recognised by identity, so an
  // equal copy would count as taken.
  expect(drag(sides, ordinaryHandles(1, index > 4, size)[index], dx, dy) !== sides).toBe(isTaken);
});

test("between sides that lean the same way, the end at which they lie closer is watched", () => {
  const random = seededRandom(3);
  for (let run = 0; run < 300; run++) {
    const lean = run % 2 ? 1 : -1;
    // The bottoms are 250 apart and the tops shift by 1 to 201 in the same direction, so no two
    // sides are parallel by design and none crosses another.
    const sides = upright(...[1000, 750, 500, 250].flatMap((x) => [x, x + lean * (1 + 200 * random())]));
    const closer = (a: 1 | 2, b: 2 | 3) => Number(sides[a][1].x - sides[b][1].x < sides[a][0].x - sides[b][0].x);
    // Of the two watched ends, the first is for the next side and the second for the previous one.
    // Sides 1 and 3 are therefore checked at one place each.
    expect([watchedEnds(sides, 1)[0], ...watchedEnds(sides, 2), watchedEnds(sides, 3)[1]]).toEqual([
      closer(1, 2),
      closer(2, 3),
      closer(1, 2),
      closer(2, 3),
    ]);
  }
});

test.each([
  [1, usual],
  [3, mirrored(usual)],
])("a swipe across the picture stops before the next side: direction %i", (direction, start) => {
  for (const handle of ordinaryHandles(direction, true, size).slice(1)) {
    for (const x of [0, size.width]) {
      const moved = followTouch(start, handle, { x, y: placeOf(start, handle).y });
      // For direction 1 the sides run from right to left, so the sign is turned and both
      // directions can be checked for rising order.
      const depths = moved.flatMap((side) => side.map((point) => (direction === 1 ? -point.x : point.x)));
      for (const end of [0, 1]) {
        // The flattened list alternates between end 0 and end 1, so even and odd places separate
        // the two ends.
        const order = depths.filter((_, place) => place % 2 === end);
        expect(order).toEqual(order.toSorted((a, b) => a - b));
      }
    }
  }
});

test("a side of no length is upright, and a level one leans neither way", () => {
  const to = (x: number, y: number) =>
    [
      { x: 0, y: 0 },
      { x, y },
    ] as const;
  // The result compares steepness: upright against level gives 1, slopes of 2 and -2 give 0, and
  // level against 3 gives -1.
  expect(compareSlopes(to(0, 0), to(1, 0))).toMatchObject({ type: "vertical-normal", result: 1 });
  expect(compareSlopes(to(1, 2), to(1, -2))).toMatchObject({ type: "positive-negative", result: 0 });
  expect(compareSlopes(to(1, 0), to(1, 3))).toMatchObject({ type: "positive-negative", result: -1 });
});

test("a fisheye's flanks slide until the top is narrow or the base is at the edge; free corners stop at edges", () => {
  const [left, right] = fisheyeHandles(false, size);
  // The top is 4 wide, less than the margin of 5, so both flanks may still move outward but not
  // inward.
  const narrow = across(100, 1100, 200, 1000, 300, 700, 400, 404);
  expect(drag(narrow, left, -10, 50)).toEqual(across(90, 1100, 190, 1000, 290, 700, 390, 404));
  expect([drag(narrow, left, 1), drag(narrow, right, -1)]).toEqual([narrow, narrow]);
  // The base ends at 4 and 1276, both within 5 of an edge. The left flank goes from 200 to 199,
  // below its limit of 201, and the right one from 1000 to 1005, past its limit of 1004, so both
  // are refused.
  const wide = across(4, 1276, 200, 1000, 300, 700, 400, 600);
  expect([drag(wide, left, -1), drag(wide, right, 5)]).toEqual([wide, wide]);

  const free = fisheyeHandles(true, size);
  // This corner is at 1100,717, already in the bottom margin, so one pixel further down refuses
  // the whole step, including its 5 pixels sideways. Upward it is free.
  expect(drag(narrow, free[3], 5, 1)).toBe(narrow);
  expect(drag(narrow, free[3], 5, -7)[0][1]).toEqual({ x: 1105, y: 710 });
});

test.each([
  ["right front", usual, ordinaryHandles(1, true, size)],
  ["right rear", mirrored(usual), ordinaryHandles(3, true, size)],
  ["fisheye", across(100, 1100, 200, 1000, 300, 700, 400, 600), fisheyeHandles(false, size)],
  ["free fisheye", across(100, 1100, 200, 1000, 300, 700, 400, 600), fisheyeHandles(true, size)],
])("wild drags leave every corner a number: %s", (_, start, handles) => {
  const random = seededRandom(12);
  // On a coarse grid, sides often come to lie level, upright or on one point.
  const anywhere = () => Math.floor(random() * 9) * 200 - 200;
  let sides = start;
  for (let step = 0; step < 5000; step++) {
    const handle = handles[Math.floor(random() * handles.length)] as Handle;
    // Starting afresh every 50 steps keeps the run from staying in one collapsed shape.
    sides = dragHandle(step % 50 ? sides : start, handle, { x: anywhere(), y: anywhere() });
    expect(sides.flat().every(({ x, y }) => Number.isFinite(x + y))).toBe(true);
  }
});

// The corner rows leave out the foot, which is handle 5 for direction 1 and 7 for direction 3, as
// it moves all sides at once.
test.each([
  ["corners, right front", 1, usual, [6, 7, 8, 9, 10, 11]],
  ["corners, right rear", 3, mirrored(usual), [5, 6, 8, 9, 10, 11]],
  ["whole sides, right front", 1, usual, [2, 3, 4]],
  ["whole sides, right rear", 3, mirrored(usual), [2, 3, 4]],
  ["equally steep sides", 1, upright(1000, 1100, 700, 800, 400, 500, 100, 200), [2, 3, 4]],
])("steps shorter than the margin never cross two sides: %s", (_, direction, start, indices) => {
  const random = seededRandom(7);
  const handles = ordinaryHandles(direction, true, size);
  let sides = start;
  for (let stroke = 0; stroke < 300; stroke++) {
    const handle = handles[indices[Math.floor(random() * indices.length)] ?? 0];
    const way = random() < 0.5 ? -1 : 1;
    // Twenty steps in one direction press the handle against its neighbour again and again, where
    // a crossing would show.
    for (let step = 0; step < 20; step++) sides = drag(sides, handle, way * Math.ceil(random() * 30));
    for (const end of [0, 1] as const) {
      const xs = sides.map((side) => side[end].x);
      expect(xs).toEqual(xs.toSorted((a, b) => (direction === 1 ? b - a : a - b)));
    }
  }
});
