const EQUATOR_RADIUS = 6_378_137;
const PIXELS_PER_METRE = 96 / 39.37;

/** How far apart a track's direction arrows stand, in km, on a view of so many degrees of longitude and pixels. */
export function arrowRadius({ degrees, width, zoom }: { degrees: number; width: number; zoom: number }): number {
  const metresPerPixel = (EQUATOR_RADIUS * ((degrees * Math.PI) / 180)) / width;
  const scale = metresPerPixel * PIXELS_PER_METRE * 2 ** zoom;
  const radius = (scale * width) / (zoom <= 12 ? 50_000_000 : 9_000_000);
  return radius < 1 ? 0 : radius;
}
