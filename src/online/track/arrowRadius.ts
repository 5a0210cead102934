const EQUATOR_RADIUS = 6_378_137;
/** In px. A map that is wider than a phone has more arrows, no further apart. */
const WIDEST = 430;
const PIXELS_PER_METRE = 96 / 39.37;

interface View {
  /** From its western edge to its eastern one, in longitude and in pixels. */
  degrees: number;
  width: number;
  zoom: number;
}

function getMapScale({ degrees, width, zoom }: View): number {
  const metresPerPixel = (EQUATOR_RADIUS * ((degrees * Math.PI) / 180)) / width;
  return metresPerPixel * PIXELS_PER_METRE * 2 ** zoom;
}

/** How far apart a track's direction arrows stand, in km. */
export function arrowRadius(view: View): number {
  const radius = (getMapScale(view) * Math.min(view.width, WIDEST)) / (view.zoom <= 12 ? 50_000_000 : 9_000_000);
  return radius < 1 ? 0 : radius;
}
