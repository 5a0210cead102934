/* Where the parts of a pin group stand, in the canvas's own pixels. */

export const canvasWidth = 1200;
export const canvasHeight = 940;

export type Rect = [left: number, top: number, width: number, height: number];

export const body: Rect = [400, 180, 400, 650];
export const latch: Rect = [520, 160, 160, 20];
export const dotRadius = 20;

export interface PinPlace {
  x: number;
  y: number;
  /** Where the lead meets the name box. */
  leadEnd: number;
  box: Rect;
}

/** Even positions stand in the left column. */
export function placePin(position: number, count: number): PinPlace {
  const [, top, , height] = body;
  const y = top + ((Math.floor(position / 2) + 1) * height) / (Math.ceil(count / 2) + 0.5);
  const isLeft = position % 2 === 0;
  return { x: isLeft ? 550 : 650, y, leadEnd: isLeft ? 350 : 850, box: [isLeft ? 130 : 850, y - 32, 220, 64] };
}

export interface HitRegion {
  rect: Rect;
  ioIndex: number;
}

const dotSquare = ({ x, y }: PinPlace): Rect => [x - dotRadius, y - dotRadius, 2 * dotRadius, 2 * dotRadius];

/** A pin is tapped on its dot or on its name. */
export const regionsOf = (places: readonly PinPlace[]): HitRegion[] => [
  ...places.map((place, ioIndex) => ({ rect: dotSquare(place), ioIndex })),
  ...places.map(({ box }, ioIndex) => ({ rect: box, ioIndex })),
];

export const pinAt = (regions: readonly HitRegion[], x: number, y: number) =>
  regions.find(
    ({ rect: [left, top, width, height] }) => x >= left && x <= left + width && y >= top && y <= top + height,
  )?.ioIndex;
