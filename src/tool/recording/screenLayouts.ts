/** A window on a screen of 12 by 12 units. */
export type Rectangle = [x: number, y: number, width: number, height: number];

/** Windows of one size that fill an area, row by row. */
function grid(columns: number, rows: number, [x, y, width, height]: Rectangle = [0, 0, 12, 12]): Rectangle[] {
  const [w, h] = [width / columns, height / rows];
  return Array.from({ length: columns * rows }, (_, n) => [
    x + (n % columns) * w,
    y + Math.floor(n / columns) * h,
    w,
    h,
  ]);
}

/** One large window, with small ones at its right and below. */
function corner(perSide: number): Rectangle[] {
  const small = 12 / perSide;
  const large = 12 - small;
  return [
    [0, 0, large, large],
    ...grid(1, perSide - 1, [large, 0, small, large]),
    ...grid(perSide, 1, [0, large, 12, small]),
  ];
}

/** The windows of each screen mode, by its id, and the number of the first where that isn't 1. */
export const screenLayouts: { windows: Rectangle[]; first?: number }[] = [
  { windows: grid(1, 1) },
  { windows: grid(2, 2) },
  { windows: corner(3) },
  { windows: corner(4) },
  { windows: grid(3, 3) },
  { windows: grid(2, 2), first: 5 },
  { windows: grid(2, 1) },
  { windows: grid(1, 2) },
  { windows: [[0, 0, 12, 6], ...grid(2, 1, [0, 6, 12, 6])] },
  { windows: [[0, 0, 3, 12], ...grid(1, 2, [3, 0, 6, 12]), [9, 0, 3, 12]] },
  { windows: [[0, 0, 12, 3.5], ...grid(2, 1, [0, 3.5, 12, 5]), [0, 8.5, 12, 3.5]] },
  { windows: [...grid(2, 1, [0, 0, 12, 6]), ...grid(3, 1, [0, 6, 12, 6])] },
  { windows: [...grid(2, 2, [0, 0, 7, 12]), [7, 0, 5, 12]] },
  { windows: grid(3, 1) },
  { windows: [...grid(2, 1, [0, 0, 12, 6]), [0, 6, 12, 6]] },
  { windows: grid(4, 3) },
  { windows: grid(3, 2) },
];
