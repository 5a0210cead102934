/*
 * Checks the guide lines' rules on plain data: reading a reply, rounding on the way back, picking
 * a point, and the limits and mirroring of a drag step. Most drag tests start from one symmetric
 * zone and change it through a helper that plays a single step. The limits are tested on both
 * sides, with the last step that is taken and the first that is refused.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { calcPointByScale, movePoint, pickPoint, readZone, setCalibData, type Zone } from "./zone.ts";

const zoneOf = (text: string) => readZone(text.split(",")) as Zone;
const size = { width: 600, height: 400 };
/**
 * Mirrored about x 300, with each line going 30 pixels inward for every 90 up. All points lie
 * exactly on their lines, so a step changes nothing but what it should.
 */
const even = zoneOf("100*380,500*380,130*290,470*290,160*200,440*200,190*110,410*110");

/**
 * `fingerBelow` lowers both touches alike: the point moves just as far, but the finger is further
 * from it.
 */
function step(zone: Zone, index: number, dx: number, dy: number, fingerBelow = 0) {
  const { x = 0, y = 0 } = zone[index] ?? {};
  return movePoint(zone, index, { x, y: y + fingerBelow }, { x: x + dx, y: y + dy + fingerBelow }, size, 300);
}

// One bottom end at 576 is enough to slide both: 0*576 goes 20 to the right and 20 * 400 / 200 =
// 40 up, to 20*536. An upright line has no slope to follow and goes straight up by 20. At 575
// nothing slides, fractions are cut off and a ninth point is ignored.
test.each([
  ["0*576,704*500,1*1,1*1,1*1,1*1,200*176,504*100", "20*536,684*460"],
  ["100*570,704*576,1*1,1*1,1*1,1*1,100*176,504*176", "100*550,684*536"],
  ["12.7*575, 704*575,1*1,1*1,1*1,1*1,200*176,504*176,9*9", "12*575,704*575"],
  ["1*1,1*1,1*1,1*1,1*1,1*1,1*1", undefined],
  ["1*1,1*1,1*1,1*1,1*1,1*1,1*1,1", undefined],
])("the reply %s has the bottom ends %s", (text, ends) => {
  const zone = readZone(text.split(","));
  expect(zone && setCalibData(zone.slice(0, 2))).toBe(ends);
});

// 5, -5 and -1 are halved to 2.5, -2.5 and -0.5. Math.round alone would make the negative ones -2
// and 0.
test("scaling rounds halves away from zero", () => {
  const zone = calcPointByScale(
    zoneOf("5*-5,0*-1,1*1,1*1,1*1,1*1,1*1,1*1"),
    { widthScale: 2, heightScale: 2 },
    "toOrigin",
  );
  expect(setCalibData(zone.slice(0, 2))).toBe("3*-3,0*-1");
});

test("the first point within 30 pixels is picked, not the nearest", () => {
  const zone = even.with(2, { x: 100, y: 350 }) as Zone;
  // Point 0 is at y 380 and point 2 at 350. A distance of exactly 30 still counts, so the touch on
  // point 2 itself picks point 0.
  expect([350, 349, 319].map((y) => pickPoint(zone, { x: 100, y }))).toEqual([0, 2, -1]);
});

// Point 0, for example, may go right to 180, 10 short of its top end at 190, while point 6 may go
// to 325, which leaves 85 to its partner at 410.
test.each([
  [0, [80, 0], [81, 0]],
  [0, [-90, 10], [-91, 0]],
  [0, [0, -90], [0, -91]],
  [1, [-90, 0], [-91, 0]],
  [1, [90, 0], [91, 0]],
  [1, [0, 10], [0, 11]],
  [2, [0, 39], [0, 40]],
  [5, [0, -39], [0, -40]],
  [6, [135, 0], [136, 0]],
  [6, [-90, 50], [-91, 0]],
  [6, [0, -95], [0, -96]],
  [7, [-135, 0], [-136, 0]],
  [7, [90, 0], [91, 0]],
  [7, [0, 50], [0, 51]],
] as const)("point %i takes the step %j and refuses %j", (index, [dx, dy], [tooFarX, tooFarY]) => {
  expect(step(even, index, dx, dy)).not.toEqual(even);
  // A refused step returns the very same zone, not an equal copy.
  expect(step(even, index, tooFarX, tooFarY)).toBe(even);
});

test("a middle point slides along its line and stops 25 pixels before its neighbours", () => {
  const moved = step(even, 2, 70, 30);
  expect(setCalibData(moved.slice(2, 6))).toBe("120*320,480*320,160*200,440*200");
  // Point 2 is at y 320 now, and 355 is 25 above the bottom end at 380. The last step moves it by
  // 1 only, but is refused because the finger is 40 pixels away.
  expect([step(moved, 2, 0, 35)[2].y, step(moved, 2, 0, 36)[2].y, step(moved, 2, 0, 1, 39)[2].y]).toEqual([
    355, 320, 320,
  ]);
});

test("a drag of an uneven zone mirrors its own pair only", () => {
  // Even a step of zero puts the middle points back on their lines and mirrors point 0 to 500*380.
  // The top right end stays at 380, so the right line gets a slope of its own.
  const uneven = zoneOf("100*380,480*370,1*290,2*290,3*200,4*200,190*110,380*110");
  expect(setCalibData(step(uneven, 0, 0, 0))).toBe("100*380,500*380,130*290,460*290,160*200,420*200,190*110,380*110");
});

test("random drags keep the zone mirrored, in order and made of numbers", () => {
  const random = seededRandom(12);
  let zone = even;
  for (let round = 0; round < 5000; round++) {
    zone = step(zone, Math.floor(random() * 8), random() * 60 - 30, random() * 60 - 30);
    for (const index of [0, 2, 4, 6]) {
      // `above` is the next left point; the top pair has none and is held to the margin of 15
      // instead. A NaN would fail these comparisons too.
      const [left, right, above] = zone.slice(index) as Zone;
      expect(left.x + right.x).toBeCloseTo(600);
      expect(left.x < right.x && left.y === right.y && left.y >= (above?.y ?? 15)).toBe(true);
    }
  }
});
