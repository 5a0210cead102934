/*
 * Checks how `clusterPoints` groups places: each case gives the places, a radius in km and the
 * expected groups as indexes into the places.
 */
import { expect, test } from "vitest";
import { clusterPoints } from "./cluster.ts";

/**
 * A square of one degree; the case of the edges leaves it by 0.01 on each side.
 */
const view = { northwest: { lat: 1, lng: 0 }, southeast: { lat: 0, lng: 1 } };

// A hundredth of a degree is 1.11 km.
test.each([
  [
    "a centre never moves",
    [
      [0, 0],
      [0.01, 0],
      [0.02, 0],
    ],
    1.2,
    [[0, 1], [2]],
  ],
  [
    "the first cluster wins over a nearer one",
    [
      [0, 0],
      [0, 0.015],
      [0, 0.01],
    ],
    1.2,
    [[0, 2], [1]],
  ],
  [
    "edges are inside",
    [
      [1, 1],
      [1.01, 1],
      [0, -0.01],
      [-0.01, 0],
      [0, 1.01],
    ],
    500,
    [[0]],
  ],
  [
    "a radius of 0 joins equal points",
    [
      [0.5, 0.5],
      [0.5, 0.500001],
      [0.5, 0.5],
    ],
    0,
    [[0, 2], [1]],
  ],
  [
    "no radius joins nothing",
    [
      [0, 0],
      [0, 0],
    ],
    Number.NaN,
    [[0], [1]],
  ],
])("%s", (_, places, radius, groups) => {
  const points = places.map(([lat = 0, lon = 0]) => ({ lat, lon }));
  // In the second case the place at 0.01 is 1.11 km from the first centre and 0.56 km from the
  // second, yet it joins the first.
  const clusters = clusterPoints(view, points, radius);
  // `indexOf` compares by identity, so two equal places keep their own indexes.
  expect(clusters.map((cluster) => cluster.points.map((point) => points.indexOf(point)))).toEqual(groups);
});
