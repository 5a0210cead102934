/*
 * Compares the conversions between WGS-84 and GCJ-02 with those of gcoord, by formula as well as
 * by the tables. Towns inside China must be shifted and come back, while towns outside, some of
 * them just across the border, must stay as they are. The tables are sampled at their nodes, and
 * `Mars2Wgs` is also tried at the edges of its grid and with input that is no number.
 */
import gcoord from "gcoord";
import { expect, test } from "vitest";
import { gcj_encrypt, toGcjPoint, toWgsPoint } from "./gcj.ts";
import { GetTableXValue, GetTableYValue, Mars2Wgs } from "./marsGrid.ts";

/**
 * gcoord takes and returns the longitude first, so the result is [x, y] although the arguments
 * start with the latitude.
 */
const reference = (lat: number, lon: number) => gcoord.transform([lon, lat], gcoord.WGS84, gcoord.GCJ02);
/**
 * The larger difference of the two axes, in degrees; `Number` is needed as `Mars2Wgs` returns
 * texts inside its grid.
 */
const distance = (one: unknown[], other: number[]) =>
  Math.max(...other.map((value, axis) => Math.abs(Number(one[axis]) - value)));

// biome-ignore format: a list of towns
const inside = {
  Beijing: [39.9042, 116.4074], Shenzhen: [22.5431, 114.0579], Shanghai: [31.2304, 121.4737], Sanya: [18.2528, 109.512],
  Kashgar: [39.4704, 75.9898], Yining: [43.9168, 81.3242], Lhasa: [29.652, 91.1721], Harbin: [45.8038, 126.535],
  Heihe: [50.2451, 127.4899], Dandong: [40.1292, 124.3829], Nanning: [22.817, 108.3665], Xiamen: [24.4798, 118.0894],
  Manzhouli: [49.598, 117.378], Tumen: [42.9661, 129.8425], Ruili: [24.0128, 97.8519], Yadong: [27.4853, 88.9064],
  Medog: [29.3253, 95.333],
} as const;
// biome-ignore format: a list of towns
const outside = {
  Almaty: [43.238, 76.945], Hanoi: [21.0285, 105.8542], Bishkek: [42.8746, 74.5698], Ulaanbaatar: [47.8864, 106.9057],
  Vladivostok: [43.1198, 131.8869], Khabarovsk: [48.4802, 135.0719], Blagoveshchensk: [50.2907, 127.5272],
  Seoul: [37.5665, 126.978], Kathmandu: [27.7172, 85.324], Delhi: [28.6139, 77.209], Santiago: [-33.45, -70.67],
  Zabaikalsk: [49.6513, 117.3256], Namyang: [42.9511, 129.8589], Sinuiju: [40.1, 124.393], Muse: [23.987, 97.9],
  Boten: [21.184, 101.679],
} as const;

test.each(Object.entries(inside))("%s is shifted as by an independent library, and comes back", (_, [lat, lon]) => {
  const [x, y] = reference(lat, lon);
  const { latitude, longitude } = toGcjPoint({ latitude: String(lat), longitude: lon });
  expect(distance([longitude, latitude], [x, y])).toBeLessThan(0.00003);
  const back = toWgsPoint(y, x);
  expect(distance([back.lon, back.lat], [lon, lat])).toBeLessThan(0.00003);
  // The tables are interpolated between nodes a tenth of a degree apart, so the tolerance is wider
  // here: 0.0001 degrees of latitude is about 11 m, 0.00003 about 3 m.
  const { x_wgs, y_wgs } = Mars2Wgs(x, y);
  expect(distance([x_wgs, y_wgs], [lon, lat])).toBeLessThan(0.0001);
});

// `Mars2Wgs` isn't held to this, as its tables shift the inner nodes on both sides of the border.
test.each(Object.entries(outside))("%s stays where it is", (_, [lat, lon]) => {
  expect([gcj_encrypt(lat, lon), toWgsPoint(lat, lon)]).toEqual([
    { lat, lon },
    { lat, lon },
  ]);
});

test("the grid's nodes agree with the library in every block, and convert back to themselves", () => {
  // 997 shares no factor with the 660 columns, so the samples wander through them: 661 is column 1
  // of row 1, 1658 column 338 of row 2.
  for (let index = 661; index < 660 * 448; index += 997) {
    const [lon, lat] = [72 + (index % 660) / 10, 10 + Math.floor(index / 660) / 10];
    // Columns 0 and 659 hold unshifted nodes, so the cells that touch them don't follow the
    // formula; their inner neighbours at 72.1 and 137.8 are passed over too.
    if (lon < 72.15 || lon > 137.75) continue;
    const node = [GetTableXValue(index), GetTableYValue(index)] as const;
    expect(distance([...node], reference(lat, lon))).toBeLessThan(0.00003);
    const { x_wgs, y_wgs } = Mars2Wgs(...node);
    expect(distance([x_wgs, y_wgs], [lon, lat])).toBeLessThan(0.00003);
  }
  // 1 and 131072 are entries of `KNOWN_X`; 0, 659 and 296999 lie on the edges and keep their plain
  // longitude.
  expect([0, 1, 659, 131_072, 296_999].map(GetTableXValue)).toEqual([72, 72.10372, 137.9, 111.20553, 137.9]);
});

// The first input is the entry of node 294912, at 127.2 E, 54.6 N. The edges 72 and 137.9 still
// belong to the grid, while 0.00001 beyond an edge gives the input back as numbers. `Number`
// ignores the spaces around a text.
test.each([
  [127.2084, " 54.60211 ", "127.200008", "54.600002", 0],
  [72, 30, "72.000000", "30.000000", 0],
  [137.9, 40, "137.900000", "40.000000", 0],
  [71.99999, 30, 71.99999, 30, -2],
  [100, "54.90001", 100, 54.90001, -2],
  ["east", "", Number.NaN, 0, -2],
])("Mars2Wgs(%s, %s) gives %s, %s", (x, y, x_wgs, y_wgs, ret) => {
  expect(Mars2Wgs(x, y)).toEqual({ x_wgs, y_wgs, ret });
});
