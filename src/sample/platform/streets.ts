/** The sample world is a grid of streets, some 450 m apart; these are the degrees between two of them. */
export const BLOCK = { latitude: 0.004, longitude: 0.006 };
/** Every fifth street is a main road. */
export const MAIN_ROAD = 5;

export interface Place {
  latitude: number;
  longitude: number;
}

/** A crossing, by the numbers of its two streets. */
export type Crossing = [row: number, column: number];

export const nearestCrossing = ({ latitude, longitude }: Place): Crossing => [
  Math.round(latitude / BLOCK.latitude),
  Math.round(longitude / BLOCK.longitude),
];

export const placeOf = ([row, column]: Crossing): Place => ({
  latitude: row * BLOCK.latitude,
  longitude: column * BLOCK.longitude,
});

/** Near enough within a town. */
export function kilometres(from: Place, to: Place): number {
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  return Math.hypot(to.latitude - from.latitude, east) * 111.2;
}
