import type { End, Side, Sides } from "./zones.ts";

/* Which end of two neighbouring sides is watched when one is dragged whole: as a rule the end where they lie closer. */

/** An upright side has the slope Infinity. */
export const calculateSlope = ([a, b]: Side) => (a.x === b.x ? Number.POSITIVE_INFINITY : (b.y - a.y) / (b.x - a.x));

function classOf(slope: number) {
  if (!Number.isFinite(slope)) return "vertical";
  if (slope === 0) return "zero";
  return slope > 0 ? "positive" : "negative";
}

function pairType(slope1: number, slope2: number) {
  const [first, second] = [classOf(slope1), classOf(slope2)];
  if (first === "vertical") return second === "vertical" ? "vertical-vertical" : "vertical-normal";
  if (second === "vertical") return "normal-vertical";
  if (first !== second || first === "zero") return "positive-negative";
  return first === "positive" ? "positive-positive" : "negative-negative";
}

/** `result` is 1 when the first line is the steeper one, -1 when the second is, else 0. */
export function compareSlopes(line1: Side, line2: Side) {
  const [slope1, slope2] = [calculateSlope(line1), calculateSlope(line2)];
  const result = Math.sign(Math.abs(slope1) - Math.abs(slope2)) || 0;
  return { slope1, slope2, type: pairType(slope1, slope2), result } as const;
}

export function compareThreeSlopes(line1: Side, line2: Side, line3: Side) {
  const [slope1, slope2, slope3] = [calculateSlope(line1), calculateSlope(line2), calculateSlope(line3)];
  const classes = [slope1, slope2, slope3].map(classOf);
  const areAll = (wanted: string) => classes.every((name) => name === wanted);
  const allType = areAll("positive") ? "+" : areAll("negative") ? "-" : "+-";
  return { slope1, slope2, slope3, type: classes.join("-"), allType };
}

type Comparison = ReturnType<typeof compareSlopes>;
type PairTable = Record<Comparison["type"], (comparison: Comparison) => End>;

/** Side 2 compared with side 1. Here and below, equally steep sides are watched at the same end as two upright ones. */
const side1Outward: PairTable = {
  "negative-negative": ({ result }) => (result === 1 ? 0 : 1),
  "positive-positive": ({ result }) => (result === -1 ? 0 : 1),
  "positive-negative": ({ slope2 }) => (slope2 > 0 ? 1 : 0),
  "normal-vertical": ({ slope1 }) => (slope1 < 0 ? 1 : 0),
  "vertical-normal": ({ slope2 }) => (slope2 < 0 ? 0 : 1),
  "vertical-vertical": () => 1,
};

/** Side 2 compared with side 3. */
const side3Inward: PairTable = {
  "negative-negative": ({ result }) => (result === 1 ? 1 : 0),
  "positive-positive": ({ result }) => (result === -1 ? 1 : 0),
  "positive-negative": ({ slope1 }) => (slope1 > 0 ? 1 : 0),
  "normal-vertical": ({ slope1 }) => (slope1 < 0 ? 0 : 1),
  "vertical-normal": ({ slope2 }) => (slope2 < 0 ? 1 : 0),
  "vertical-vertical": () => 0,
};

function lookUp(table: PairTable, line1: Side, line2: Side) {
  const comparison = compareSlopes(line1, line2);
  return table[comparison.type](comparison);
}

export type Ends = [outward: End, inward: End];

/** By the lean of sides 3, 2 and 1; a row gets their steepness. */
const side2Ends: Record<string, (a3: number, a2: number, a1: number) => Ends> = {
  "-"(a3, a2, a1) {
    if (a3 > a2 && a2 > a1) return [0, 0];
    if (a3 > a2 && a2 < a1) return [0, 1];
    return a3 < a2 && a2 < a1 ? [1, 1] : [1, 0];
  },
  "+"(a3, a2, a1) {
    if (a3 > a2 && a2 > a1) return [1, 1];
    if (a3 > a2 && a2 < a1) return [1, 0];
    return a3 < a2 && a2 < a1 ? [0, 0] : [0, 1];
  },
  "positive-negative-negative": (_, a2, a1) => [0, a2 > a1 ? 0 : 1],
  "positive-positive-negative": (a3, a2) => [a3 > a2 ? 1 : 0, 0],
  "negative-positive-negative": () => [1, 0],
  "positive-negative-positive": () => [0, 1],
  "negative-positive-positive": (_, a2, a1) => [1, a2 < a1 ? 0 : 1],
};
const otherEnds = (a3: number, a2: number): Ends => [a3 > a2 ? 0 : 1, 1];

/** The ends at which a side is kept from what lies outward and inward of it. Outward of side 3 is the canvas's edge. */
export function watchedEnds([, side1, side2, side3]: Sides, side: 1 | 2 | 3): Ends {
  if (side === 1) return [lookUp(side1Outward, side2, side1), calculateSlope(side1) < 0 ? 1 : 0];
  if (side === 3) return [calculateSlope(side3) < 0 ? 0 : 1, lookUp(side3Inward, side2, side3)];
  const { slope1, slope2, slope3, type, allType } = compareThreeSlopes(side3, side2, side1);
  const row = side2Ends[allType] ?? side2Ends[type] ?? otherEnds;
  return row(Math.abs(slope1), Math.abs(slope2), Math.abs(slope3));
}

/** Neither upright nor level. */
export const isSlanted = (side: Side) => ["positive", "negative"].includes(classOf(calculateSlope(side)));
