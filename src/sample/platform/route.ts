import { type Crossing, kilometres, nearestCrossing, type Place, placeOf } from "./streets.ts";

export type Activity = "driving" | "waiting" | "delivering" | "resting";

/** Where a vehicle is at one time, and what it does there. */
export interface Moment extends Place {
  activity: Activity;
  /** In km/h. */
  speed: number;
  direction: number;
  /** Driven since 1970, in km. */
  distance: number;
  /** The number of the leg, so that something can last as long as one. */
  leg: number;
}

interface Leg {
  activity: Activity;
  from: Place;
  to: Place;
  direction: number;
  /** In ms and km from the start of the first tour. */
  startTime: number;
  startDistance: number;
  duration: number;
  length: number;
}

const TOURS = 6;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/** How much slower than its mean speed a vehicle takes a corner, and how much faster it is halfway. */
const SWELL = 0.4;

/** Tours from a depot to customers and back, along the streets, over and over. The seed makes them a vehicle's own. */
export function createRoute(depot: Place, seed: number): (time: number) => Moment {
  const legs = planLegs(nearestCrossing(depot), seed);
  const last = legs.at(-1) as Leg;
  const period = last.startTime + last.duration;

  return (time) => {
    const within = time % period;
    const index = legs.findLastIndex(({ startTime }) => startTime <= within);
    const { activity, from, to, direction, startTime, startDistance, duration, length } = legs[index] as Leg;
    const phase = (2 * Math.PI * (within - startTime)) / duration;
    const done = (phase - SWELL * Math.sin(phase)) / (2 * Math.PI);
    return {
      activity,
      direction,
      leg: index,
      latitude: from.latitude + (to.latitude - from.latitude) * done,
      longitude: from.longitude + (to.longitude - from.longitude) * done,
      speed: (length / (duration / HOUR)) * (1 - SWELL * Math.cos(phase)),
      distance: Math.floor(time / period) * last.startDistance + startDistance + length * done,
    };
  };
}

function planLegs(depot: Crossing, seed: number): Leg[] {
  let state = seed;
  const random = (least: number, most: number) => {
    state = (state * 48_271) % 0x7fffffff;
    return least + (state % (most - least + 1));
  };

  const legs: Leg[] = [];
  let at = depot;
  let direction = 0;
  let startTime = 0;
  let startDistance = 0;
  const add = (activity: Activity, target: Crossing, duration: (length: number) => number) => {
    const [from, to] = [placeOf(at), placeOf(target)];
    const length = kilometres(from, to);
    const leg = { activity, from, to, direction, startTime, startDistance, duration: duration(length), length };
    legs.push(leg);
    at = target;
    startTime += leg.duration;
    startDistance += length;
  };
  const stand = (activity: Activity, minutes: number) => add(activity, at, () => minutes * MINUTE);
  const driveStraight = (target: Crossing) => {
    const [north, east] = [target[0] - at[0], target[1] - at[1]];
    if (!north && !east) return;
    direction = ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
    // Long straight roads tempt the driver.
    const speed = Math.abs(north + east) > 12 ? random(48, 66) : random(26, 44);
    add("driving", target, (length) => (length / speed) * HOUR);
    if (random(0, 2) === 0) stand("waiting", 0.6);
  };
  const driveTo = ([row, column]: Crossing) => {
    driveStraight([Math.round((at[0] + row) / 2), at[1]]);
    driveStraight([at[0], column]);
    driveStraight([row, column]);
  };

  for (let tour = 0; tour < TOURS; tour++) {
    for (let customers = random(2, 4); customers > 0; customers--) {
      driveTo([depot[0] + random(-20, 20), depot[1] + random(-20, 20)]);
      stand("delivering", random(2, 6));
    }
    driveTo(depot);
    stand("resting", random(10, 20));
  }
  return legs;
}
