import type { Coords, TileLayerOptions } from "leaflet";

export interface TileSource {
  template: string;
  /** Leaflet also fills a placeholder from the option of its name. */
  options: TileLayerOptions & { q?(tile: Coords): string; tileUrlParams?(tile: Coords): void };
  /** Whether its tiles show China in GCJ-02, some 500 m beside WGS-84. */
  isShifted?: boolean;
}

/** Both are lists of "source=value", joined by commas. */
interface Settings {
  VITE_TILE_HOSTS?: string;
  VITE_TILE_KEYS?: string;
}

type Row = [scheme: string, path: string, options?: TileSource["options"]];

const OPEN_STREET = "© OpenStreetMap contributors";
const digits = (first: number, last: number) => ({ subdomains: [..."01234567"].slice(first, last + 1) });

/** One digit for each zoom level: the quarter in which the tile lies. */
const quadKey = ({ x, y, z }: Coords) =>
  Array.from({ length: z }, (_, level) => ((x >> (z - 1 - level)) & 1) + 2 * ((y >> (z - 1 - level)) & 1)).join("");

// biome-ignore format: a row each
const services: Record<string, Row> = {
  amap: ["http", "/appmaptile?lang=zh_cn&size=1&scale=1&style=8&x={x}&y={y}&z={z}", { ...digits(1, 4), attribution: "" }],
  openStreet: ["https", "/{z}/{x}/{y}.png", { attribution: OPEN_STREET }],
  google: ["http", "/vt/lyrs=m@167000000&hl=en-US&gl=en&x={x}&y={y}&z={z}", { ...digits(0, 3), attribution: "" }],
  yandex: ["https", "/tiles?l=map&v=22.11.04-0&x={x}&y={y}&z={z}&scale=1&lang=ru_RU&projection=web_mercator"],
  txmap: ["http", "/realtimerender?z={z}&x={x}&y={y}&type=vector&style=0", { subdomains: "0123", tms: true }],
  tianditu: ["https", "/DataServer?T=vec_w&x={x}&y={y}&l={z}&tk={key}", digits(0, 7)],
  sougou: ["https", "/maps?layers=0&z={z}&x={x}&y={y}&p=1", { ...digits(0, 3), tms: true }],
  arcgis: ["https", "/ArcGIS/rest/services/Canvas/World_Light_Gray_Base/MapServer/WMTS/tile/1.0.0/Canvas_World_Light_Gray_Base/default/default028mm/{z}/{y}/{x}/", digits(0, 7)],
  360: ["http", "/sotile/ver12/2/{z}/?x={x}&y={-y}", digits(0, 7)],
  opentopo: ["https", "/{z}/{x}/{y}.png", { maxNativeZoom: 17, attribution: `${OPEN_STREET}, SRTM | © OpenTopoMap (CC-BY-SA)` }],
  opencycle: ["http", "/cycle/{z}/{x}/{y}.png?apikey={key}"],
  osm: ["https", "/map/v1/png/osm_winter/{z}/{x}/{y}/t.png?project={key}"],
  baidu: ["http", "/onlinelabel/?qt=tile&x={x}&y={y}&z={z}&styles=pl&udt=20180403&scaler=1&p=1"],
  liveSearch: ["http", "/comp/ch/{q}?n=z&mkt=zh-CN&it=G%2CL&cstl=WL&og=1638", { ...digits(0, 3), q: quadKey, tileUrlParams: (tile) => console.log(tile) }],
};

const SHIFTED = ["amap", "google", "txmap", "sougou", "360", "baidu", "liveSearch"];

const readList = (setting = ""): Record<string, string | undefined> =>
  Object.fromEntries(setting.split(",").map((entry) => entry.trim().split("=")));

/** The sources by their keys. One whose host is not set shows OpenStreetMap. */
export function tileSourcesOf(settings: Settings): Record<string, TileSource> {
  const hosts = readList(settings.VITE_TILE_HOSTS);
  const keys = readList(settings.VITE_TILE_KEYS);
  const source = (name: string): TileSource => {
    const [scheme, path, options = {}] = services[name] as Row;
    const template = `${scheme}://${hosts[name]}${path.replace("{key}", keys[name] ?? "")}`;
    return { template, options, isShifted: SHIFTED.includes(name) };
  };
  const shown = (name: string) => [name, "openStreet"].find((candidate) => hosts[candidate]);
  return Object.fromEntries(
    Object.keys(services).flatMap((name) => {
      const found = shown(name);
      return found ? [[name, source(found)]] : [];
    }),
  );
}

export const tileLayer = tileSourcesOf(import.meta.env as Settings);

/** The map types of a configuration, and the sources that they stand for. No application imports this. */
export const englishMap = { openStreet: "openStreet", yandex: "yandex", gaode: "amap", google: "google" };
