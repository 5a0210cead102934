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
  { title: "高德地图", value: "amap" },
  { title: "腾讯地图", value: "txmap" },
  { title: "天地地图", value: "tianditu" },
];
