import type { Point } from "./datum/gcj.ts";

export interface LatLng {
  lat: number;
  lng: number;
}

export interface Cluster<P> {
  /** The point that opened it. */
  center: LatLng;
  points: P[];
}

const EARTH_RADIUS = 6371;
const RADIANS = Math.PI / 180;

/** Groups the points inside the view: each joins the first cluster whose centre is within the radius, in km. */
export function clusterPoints<P extends Point>(
  { northwest, southeast }: { northwest: LatLng; southeast: LatLng },
  points: readonly P[],
  radius: number,
): Cluster<P>[] {
  const clusters: Cluster<P>[] = [];
  // A centre that is further north or south than this needs no closer look.
  const reach = (radius / EARTH_RADIUS / RADIANS) * 1.001;
  for (const point of points) {
    const { lat, lon } = point;
    if (!(lat >= southeast.lat && lat <= northwest.lat && lon >= northwest.lng && lon <= southeast.lng)) continue;
    const near = clusters.find(
      ({ center }) => Math.abs(center.lat - lat) <= reach && distance(point, center) <= radius,
    );
    if (near) near.points.push(point);
    else clusters.push({ center: { lat, lng: lon }, points: [point] });
  }
  return clusters;
}

function distance({ lat, lon }: Point, center: LatLng): number {
  const a =
    Math.sin(((center.lat - lat) * RADIANS) / 2) ** 2 +
    Math.cos(lat * RADIANS) * Math.cos(center.lat * RADIANS) * Math.sin(((center.lng - lon) * RADIANS) / 2) ** 2;
  return EARTH_RADIUS * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
}
