/*
 * Converts positions between WGS-84 and GCJ-02. The way there is a closed formula, and the way
 * back approaches the wanted point by applying that formula again and again. Both ask `isInChina`
 * first and leave other points alone, whereas `shifted` doesn't ask, which the tables of marsGrid
 * rely on for their nodes.
 */
import { isInChina } from "./china.ts";

/** Degrees, as a number or a decimal text. */
export type Degrees = number | string;

export interface Point {
  lat: number;
  lon: number;
}

const { PI, sin, cos, sqrt, abs } = Math;
/** The Krasovsky ellipsoid. */
const AXIS = 6_378_245;
const ECCENTRICITY_SQUARED = 0.006693421622965943;

/** The public formula from WGS-84 to GCJ-02, wherever the point lies. */
export function shifted(lat: number, lon: number): Point {
  // The formula counts degrees from 105 E, 35 N.
  const x = lon - 105;
  const y = lat - 35;
  const ripple = 20 * sin(6 * x * PI) + 20 * sin(2 * x * PI);
  // Both axes share the ripple, which depends on the longitude alone; `short` and `long` weigh the
  // waves of 24 and 60 degrees.
  const waves = (at: number, short: number, long: number) =>
    ((ripple + 20 * sin(at * PI) + 40 * sin((at / 3) * PI) + short * sin((at / 12) * PI) + long * sin((at / 30) * PI)) *
      2) /
    3;
  const north = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * sqrt(abs(x)) + waves(y, 160, 320);
  const east = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * sqrt(abs(x)) + waves(x, 150, 300);

  const angle = (lat * PI) / 180;
  const flattening = 1 - ECCENTRICITY_SQUARED * sin(angle) ** 2;
  const meridianRadius = (AXIS * (1 - ECCENTRICITY_SQUARED)) / flattening ** 1.5;
  const parallelRadius = (AXIS / sqrt(flattening)) * cos(angle);
  // `north` and `east` are metres. Divided by the radius along the meridian or the parallel they
  // become radians, then degrees: 100 m to the north are about 0.0009 degrees.
  return { lat: lat + (north * 180) / (meridianRadius * PI), lon: lon + (east * 180) / (parallelRadius * PI) };
}

/** WGS-84 to GCJ-02; outside China the two are the same. */
export function gcj_encrypt(latitude: Degrees, longitude: Degrees): Point {
  const lat = Number(latitude);
  const lon = Number(longitude);
  return isInChina(lat, lon) ? shifted(lat, lon) : { lat, lon };
}

/**
 * The border is tested with the shifted position, the only one known at this point.
 */
export function gcj_decrypt(latitude: Degrees, longitude: Degrees): Point {
  const target = { lat: Number(latitude), lon: Number(longitude) };
  if (!isInChina(target.lat, target.lon)) return target;
  // The shift changes so slowly that three corrections leave millimetres.
  let { lat, lon } = target;
  for (let round = 0; round < 3; round++) {
    const reached = shifted(lat, lon);
    // Moves the guess by what its shifted position still lacks to the target.
    lat += target.lat - reached.lat;
    lon += target.lon - reached.lon;
  }
  return { lat, lon };
}

/**
 * A missing coordinate counts as 0, and texts come back as numbers.
 */
export function toGcjPoint({ latitude, longitude }: { latitude?: Degrees; longitude?: Degrees }) {
  const { lat, lon } = gcj_encrypt(latitude || 0, longitude || 0);
  return { latitude: lat, longitude: lon };
}

export const toWgsPoint = gcj_decrypt;
