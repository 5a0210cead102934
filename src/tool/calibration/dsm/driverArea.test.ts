/*
 * Checks how driver-position replies become corners, that scaling to a canvas and back loses
 * nothing, and that drags keep the rectangle upright. The left side's default reply supplies the
 * starting corners for the last two checks.
 */
import { expect, test } from "vitest";
import { seededRandom } from "../../../../test/random.ts";
import { type Point, pointFields } from "../kit/points.ts";
import { calculateScaledDimensions, toCanvas } from "../kit/space.ts";
import { moveCorner, readAlarmArea, readDriverPosition, rectangleSetting } from "./driverArea.ts";

const leftDefault = "$DRIVERPOSITION,0,640*0,1280*0,1280*360,640*360;";
const corners = readDriverPosition(leftDefault, true)?.corners as Point[];

// A default is recognised by the exact reply, so a mere trailing space leaves the corners on the
// border. Three corners, or a fourth without its y, give undefined.
test.each([
  [leftDefault, true, "640,20,1260,20,1260,360,640,360"],
  [leftDefault, false, "640,0,1280,0,1280,360,640,360"],
  [`${leftDefault} `, true, "640,0,1280,0,1280,360,640,360"],
  ["$DRIVERPOSITION,1,0*0,640*0,640*360,0*360;", true, "20,20,640,20,640,360,20,360"],
  ["$DRIVERPOSITION,1,0*0,640*0,640*360;", true, undefined],
  ["$DRIVERPOSITION,1,0*0,640*0,640*360,0;", true, undefined],
])("%j, draggable %s, is shown as %s", (reply, isAllowMove, shown) => {
  const position = readDriverPosition(reply, isAllowMove);
  expect(position && pointFields(position.corners).join()).toBe(shown);
});

test.each([{}, { AlarmArea: 1 }, { AlarmArea: [null] }, { AlarmArea: [{ x: 1 }] }])("%j is no alarm area", (values) => {
  expect(readAlarmArea(values)).toEqual([]);
});

test("an unmoved rectangle goes back as it came, at any size", () => {
  for (let width = 300; width < 900; width++) {
    // The height is rounded, so the two scales can differ slightly: a width of 301 gives 169.3 and
    // thus 169.
    const scaleObj = calculateScaledDimensions(width, Math.round((width * 9) / 16));
    const shown = corners.map((corner) => toCanvas(corner, scaleObj));
    expect(rectangleSetting(shown, scaleObj)).toEqual(["$NEWDSMCALIBRATION,640,20,1260,20,1260,360,640,360"]);
  }
});

test("random drags keep the rectangle upright, with the dragged corner at the finger or the margin", () => {
  const random = seededRandom(19);
  let moved = corners;
  for (let round = 0; round < 2000; round++) {
    // Touches run from -60 to 1340 and from -40 to 760, past each edge of the canvas, so that
    // clamping is tried too.
    const [index, x, y] = [Math.floor(random() * 4), random() * 1400 - 60, random() * 800 - 40];
    const opposite = moved[(index + 2) % 4];
    moved = moveCorner(moved, index, { x, y }, { width: 1280, height: 720 });
    const [a, b, c, d] = moved as [Point, Point, Point, Point];
    // Only equal pairs are compared, not which side is left or top, because a corner may pass the
    // opposite one.
    expect([a.x, b.x, a.y, d.y]).toEqual([d.x, c.x, b.y, c.y]);
    expect(moved[index]).toEqual({ x: Math.min(1268, Math.max(12, x)), y: Math.min(708, Math.max(12, y)) });
    expect(moved[(index + 2) % 4]).toEqual(opposite);
  }
});
