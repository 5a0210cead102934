import { titled } from "./titles.ts";

/** The map services that the online web application can start with. */
export const useMap = [
  { title: "Google", value: "google" },
  { title: "OpenStreet", value: "openStreet" },
  { title: "Yandex", value: "yandex" },
  { title: "ArcGIS", value: "arcgis" },
  { title: "360", value: "360" },
  { title: "OpenTOPO", value: "opentopo" },
  { title: "OpenCycle", value: "opencycle" },
  { title: "OSM", value: "osm" },
  titled("maps.amap", { value: "amap" }),
  titled("maps.txmap", { value: "txmap" }),
  titled("maps.tianditu", { value: "tianditu" }),
];
