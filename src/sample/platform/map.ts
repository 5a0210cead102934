/*
 * Draws map tiles and makes up addresses for the sample world. A request path is matched first as
 * a tile, then as an address search; other paths give undefined. Both kinds rest on the same
 * street grid, so addresses follow the crossings. The streets lie at fixed multiples of a block in
 * degrees, and each tile projects them to its own pixels, which makes lines meet at the edges.
 */
import { fleets } from "./fleet.ts";
import { BLOCK, kilometres, MAIN_ROAD, nearestCrossing, type Place } from "./streets.ts";

const TILE = 256;
const STREETS = ["Apple", "Station", "Market", "River", "Poplar", "Depot", "Garden", "Mill", "School", "Bridge"];

/** Tiles and addresses of the sample world, so that maps need no internet. */
export function answerMapRequest(path: string): { body: string; headers: Record<string, string> } | undefined {
  const reply = (type: string, body: string) => ({
    body,
    headers: { "content-type": type, "cache-control": "max-age=3600" },
  });
  // Without a match all three are undefined. Zoom 0 still passes the test below, because "0" is a
  // non-empty string.
  const [, zoom, x, y] = /^tiles\/(\d\d?)\/(\d+)\/(\d+)\.svg$/.exec(path) ?? [];
  if (zoom) return reply("image/svg+xml", drawTile(Number(zoom), Number(x), Number(y)));
  if (!path.startsWith("reverse?")) return undefined;
  const query = new URLSearchParams(path.slice("reverse?".length));
  const display_name = address({ latitude: Number(query.get("lat")), longitude: Number(query.get("lon")) });
  return reply("application/json", JSON.stringify({ display_name }));
}

function address(place: Place): string | undefined {
  // The first fleet with a depot within 60 km names the town. Elsewhere the address is undefined,
  // and the JSON reply leaves it out.
  const town = fleets.find(({ depot: [latitude, longitude] }) => kilometres(place, { latitude, longitude }) < 60);
  const [row, column] = nearestCrossing(place);
  // House numbers run from 1 to 120: column 245 gives 6. The town is the first word of the fleet's
  // name, such as "Almaty".
  return town && `${(column % 120) + 1} ${STREETS[row % STREETS.length]} Street, ${town.text.split(" ")[0]}`;
}

function drawTile(zoom: number, x: number, y: number): string {
  const tiles = 2 ** zoom;
  const longitudeOf = (column: number) => (column / tiles) * 360 - 180;
  // Undoes the Web Mercator projection. Rows count from the north: row 0 is about 85 degrees, the
  // middle row the equator.
  const latitudeOf = (row: number) => (Math.atan(Math.sinh(Math.PI * (1 - (2 * row) / tiles))) * 180) / Math.PI;
  // Pixels from the tile's left edge: at zoom 1 in column 1, longitude 90 is at 128.
  const across = (longitude: number) => (((longitude + 180) / 360) * tiles - x) * TILE;
  const down = (latitude: number) =>
    (((1 - Math.asinh(Math.tan((latitude * Math.PI) / 180)) / Math.PI) / 2) * tiles - y) * TILE;

  const grid = (blocks: number, width: number, colour: string) => {
    // Latitude falls as rows grow, so the row below gives the lower end of the range.
    const lines = [
      ...multiples(BLOCK.longitude * blocks, longitudeOf(x), longitudeOf(x + 1)).map(
        (at) => `M${across(at)} 0v${TILE}`,
      ),
      ...multiples(BLOCK.latitude * blocks, latitudeOf(y + 1), latitudeOf(y)).map((at) => `M0 ${down(at)}h${TILE}`),
    ];
    return `<path d="${lines.join("")}" stroke="${colour}" stroke-width="${width}"/>`;
  };
  // From far away only the larger roads show.
  const finest = MAIN_ROAD ** Math.max(0, Math.ceil((12 - zoom) / Math.log2(MAIN_ROAD)));
  // Doubles with each zoom level, as the map does: 2 pixels at 14, 8 at 16. Below 14 it stays at
  // 1.5 to remain visible.
  const width = Math.max(1.5, 2 ** (zoom - 13));
  // Later shapes cover earlier ones: ground, houses, streets, then main roads over the white lines
  // they share. Houses appear from zoom 16, in squares of 32 pixels there and 64 at 17.
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE}" height="${TILE}">` +
    `<rect width="${TILE}" height="${TILE}" fill="#e4e8df"/>${zoom < 16 ? "" : houses(TILE / 2 ** (19 - zoom))}` +
    `${grid(finest, width, "#fff")}${grid(finest * MAIN_ROAD, width * 1.5, "#fbe3a1")}</svg>`
  );
}

/** All over a tile, a few to each square of this size in pixels. */
const houses = (size: number) =>
  `<pattern id="houses" width="${size}" height="${size}" viewBox="0 0 16 16" patternUnits="userSpaceOnUse">` +
  `<path d="M1 1h8v3H4v3H1zM11 2h4v7h-4zM6 11h7v3H6z" fill="#d8dad3"/><circle cx="3" cy="11" r="1.5" fill="#cde0bf"/>` +
  `</pattern><rect width="${TILE}" height="${TILE}" fill="url(#houses)"/>`;

/** The multiples of a step within a range, and the next one on each side, whose street may reach into it. */
function multiples(step: number, from: number, to: number): number[] {
  // For step 10 from 12 to 27 this gives 10, 20 and 30. Multiplying instead of adding up keeps
  // rounding errors from growing along the list.
  const first = Math.floor(from / step);
  return Array.from({ length: Math.ceil(to / step) - first + 1 }, (_, index) => (first + index) * step);
}
