/*
 * Runs the counters' zone through what happens to it between a reply and a setting: reading,
 * dragging on the canvas, scaling and writing back. The zones are built with the real reader, so a
 * fault in reading shows up in the drag tests as well. Most expected places can be worked out by
 * hand from one centred rectangle, and a long seeded run of drags covers shapes that nobody would
 * write down.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { cross, distance, edgesOf, type Point, pointFields } from "../kit/points.ts";
import { readZone, scaleZone, zoneSetting } from "./commands.ts";
import { calcText, defaultFigure, isPointInQuad, moveHandle, pickHandle, type Zone } from "./zone.ts";

const size = { width: 1280, height: 720 };
/**
 * A rectangle with its middle at 640,360, the middle of the canvas.
 */
const outline = "320,180,960,180,960,540,320,540";
/**
 * `rest` holds the direction, the mode and then the figure's points. The cast hides the undefined
 * that too few points would give.
 */
const zoneOf = (rest: string, quad = outline) => readZone(`${quad},${rest}`.split(","), "new") as Zone;
const withLine = zoneOf("0,2,320,360,960,360");
const withGate = zoneOf("0,4,400,180,500,400,700,400,800,180");

// An "origin" reply has its line in fields 8 to 11 and the direction in field 12. Without the
// direction the zone is read but gives no command (null); with a point incomplete there is no zone
// at all (undefined). In mode 2 only two points are read, so 5,6 is dropped, while ten numbers in
// mode 4 make five points and all go back.
test.each([
  ["origin", "1,2,3,4,3", `$AJSPFSCALIBSET,3,${outline},1,2,3,4,3`],
  ["origin", "1,2,3,4", null],
  ["origin", "1,2,3", undefined],
  ["new", "7,2,1,2,3,4,5,6", `$AJSPFSCALIBMULPOINTSET,3,${outline},7,2,1,2,3,4`],
  ["new", "1,4,1,2,3,4,5,6,7,8,9,0", `$AJSPFSCALIBMULPOINTSET,3,${outline},1,4,1,2,3,4,5,6,7,8,9,0`],
  ["new", "1,4,1,2,3,4", undefined],
  ["new", "1,2,1,2,3,x", undefined],
] as const)("the %s reply that ends in %s goes back as %s", (dataType, rest, command) => {
  const zone = readZone(`${outline},${rest}`.split(","), dataType);
  expect(zone && zoneSetting("3", zone, dataType)).toEqual(command && [command]);
});

// The touch at -5,999 is clamped to 0,370, and 370 at a scale of 370/720 has to come out as 720
// exactly.
test("a corner on the bottom edge of a canvas 370 pixels high is stored on its bottom edge", () => {
  const moved = moveHandle(withLine, { figure: "quad", index: 2 }, { x: -5, y: 999 }, { width: 640, height: 370 });
  expect(scaleZone(moved, "large", { widthScale: 0.5, heightScale: 370 / 720 }).quad[2]).toEqual({ x: 0, y: 720 });
});

// OUT comes first. The top edge's middle is 640,180, so its text is 30 pixels further in at 210.
// Direction 4 is outside the list and gets no text.
test.each([
  [0, [640, 210, 640, 510]],
  [1, [640, 510, 640, 210]],
  [2, [350, 360, 930, 360]],
  [3, [930, 360, 350, 360]],
  [4, []],
])("direction %i has OUT and IN at %j", (direct, places) => {
  expect(pointFields(calcText({ ...withLine, direct }, size))).toEqual(places);
});

test("each mode has a figure to start with, but a gate needs a top edge", () => {
  const { quad } = zoneOf("0,2,0,0,0,0", "40,60,1240,60,1240,620,40,620");
  // The gate's ends are 200 pixels either side of the top edge's middle, 640. Its inner points are
  // at 640 ± 50 and 50 below half height: 340 + 50 = 390.
  expect([2, 4].map((mode) => pointFields(defaultFigure(quad, mode) ?? []).join())).toEqual([
    "40,340,1240,340",
    "440,60,590,390,690,390,840,60",
  ]);
  expect(defaultFigure(quad.with(1, { x: 40, y: 60 }), 4)).toBeUndefined();
  // Too small for a gate: the inner points would be at y 30 + 50 = 80, below the outline, so they
  // are pulled up to 60.
  const small = zoneOf("0,2,0,0,0,0", "600,0,700,0,700,60,600,60").quad;
  expect(pointFields(defaultFigure(small, 4) ?? []).join()).toBe("600,0,600,60,700,60,700,0");
});

test("the counting figure's handle wins over a nearer corner", () => {
  const zone = zoneOf("0,2,320,190,960,360");
  // These touches are 10, 25 and 30 pixels from the line's end, and 0, 15 and 20 from the corner.
  expect([180, 165, 160].map((y) => pickHandle(zone, { x: 320, y }))).toEqual([
    { figure: "line", index: 0 },
    { figure: "quad", index: 0 },
    undefined,
  ]);
});

// In the last row the leg from 400,180 to 900,300 would cut the one from 700,400 to 800,180, so
// the point keeps its old place.
test.each([
  ["the end of a line goes to the nearest edge", withLine, 1, [640, 300], [640, 180]],
  ["so does the end of a gate", withGate, 3, [900, 360], [960, 360]],
  ["an inner point follows the finger", withGate, 1, [450, 500], [450, 500]],
  ["an inner point stops at the outline", withGate, 2, [640, 700], [640, 540]],
  ["an inner point doesn't cross the other leg", withGate, 1, [900, 300], [500, 400]],
])("%s", (_, zone, index, [x = 0, y = 0], reached) => {
  const { line } = moveHandle(zone, { figure: "line", index }, { x, y }, size);
  expect(pointFields(line.slice(index, index + 1))).toEqual(reached);
});

test.each([withLine, withGate])("random drags keep the ends on the outline and inner points in it", (start) => {
  const random = seededRandom(21);
  let zone = start;
  // The cross product tells that the point is on the edge's endless line, the distances that it is
  // between the ends. Both need a tolerance, as projected points are fractions.
  const isOnOutline = (point: Point) =>
    edgesOf(zone.quad).some(
      ([a, b]) =>
        Math.abs(cross(a, b, point)) < 1e-3 && distance(a, point) + distance(point, b) < distance(a, b) + 1e-6,
    );
  for (let round = 0; round < 3000; round++) {
    const figure = random() < 0.5 ? "line" : "quad";
    // Far enough beyond the canvas that corners often come to lie on each other.
    const touch = { x: random() * 2400 - 560, y: random() * 1400 - 340 };
    // Each round goes on from the last result, so distorted outlines are dragged further too.
    zone = moveHandle(zone, { figure, index: Math.floor(random() * zone[figure].length) }, touch, size);
    const isInner = (index: number) => index > 0 && index < zone.line.length - 1;
    expect(zone.line.every((at, index) => isOnOutline(at) || (isInner(index) && isPointInQuad(at, zone.quad)))).toBe(
      true,
    );
  }
});
