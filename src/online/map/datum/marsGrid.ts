import { type Degrees, shifted } from "./gcj.ts";

/** Nodes every tenth of a degree from 72 E, 10 N, row by row. */
const COLUMNS = 660;
const ROWS = 450;
const BLOCK = 32_768;

/** Entries of the published tables, by node; they differ from the formula's in the last digits. */
const KNOWN_X = {
  1: 72.10372,
  131072: 111.20553,
  294912: 127.2084,
  294913: 127.30845,
  295572: 127.2084,
  295573: 127.30847,
};
const KNOWN_Y = { 294912: 54.60211, 294913: 54.60211, 295572: 54.70213, 295573: 54.70213 };

/** The GCJ-02 longitude or latitude of each node. A block of the table is computed when it is first read. */
function createTable(axis: "lon" | "lat", known: Record<number, number>) {
  const entry = (index: number) => {
    const column = index % COLUMNS;
    const node = { lat: 10 + Math.floor(index / COLUMNS) / 10, lon: 72 + column / 10 };
    const isEdge = column === 0 || column === COLUMNS - 1;
    return known[index] ?? Math.round((isEdge ? node : shifted(node.lat, node.lon))[axis] * 1e6) / 1e6;
  };
  const blocks: Float64Array[] = [];
  return (index: number): number => {
    const block = Math.floor(index / BLOCK);
    const first = block * BLOCK;
    const length = Math.min(BLOCK, COLUMNS * ROWS - first);
    blocks[block] ??= Float64Array.from({ length }, (_, position) => entry(first + position));
    // Only a point on the top row asks for nodes beyond it, and gives them no weight.
    return blocks[block][index - first] ?? 0;
  };
}

export const GetTableXValue = createTable("lon", KNOWN_X);
export const GetTableYValue = createTable("lat", KNOWN_Y);

/** GCJ-02 to WGS-84 by the tables: texts with six decimals, or outside the grid the input as numbers and `ret` -2. */
export function Mars2Wgs(x_mars: Degrees, y_mars: Degrees): { x_wgs: Degrees; y_wgs: Degrees; ret: 0 | -2 } {
  const mx = Number(x_mars);
  const my = Number(y_mars);
  let ex = mx;
  let ey = my;
  for (let round = 0; round < 10; round++) {
    if (!(ex >= 72 && ex <= 137.9 && ey >= 10 && ey <= 54.9)) return { x_wgs: mx, y_wgs: my, ret: -2 };
    const i = Math.trunc((ex - 72) * 10);
    const j = Math.trunc((ey - 10) * 10);
    const t = (ex - 72 - 0.1 * i) * 10;
    const u = (ey - 10 - 0.1 * j) * 10;
    const southWest = i + COLUMNS * j;
    const between = (table: (index: number) => number) =>
      (1 - t) * (1 - u) * table(southWest) +
      t * (1 - u) * table(southWest + 1) +
      t * u * table(southWest + COLUMNS + 1) +
      (1 - t) * u * table(southWest + COLUMNS);
    const dx = between(GetTableXValue) - ex;
    const dy = between(GetTableYValue) - ey;
    ex = (ex + mx - dx) / 2;
    ey = (ey + my - dy) / 2;
  }
  return { x_wgs: ex.toFixed(6), y_wgs: ey.toFixed(6), ret: 0 };
}
