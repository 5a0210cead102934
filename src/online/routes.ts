import type { RouteRecordRaw } from "vue-router";

/** The pages that keep their form while another one is open, by the name that they give in `defineOptions`. */
export const KEPT_ALIVE = ["videoReplay", "trackPlay", "carAdd"];

declare module "vue-router" {
  interface RouteMeta {
    /** The page prefers the colour of the user's permission record. */
    ownColor?: boolean;
  }
}
const video = { ownColor: true };

/** Each page is loaded when it is first opened. */
export const routes: RouteRecordRaw[] = [
  { path: "/", name: "home", component: () => import("./HomePage.vue") },
  { path: "/carSelect", name: "carSelect", component: () => import("./vehicles/CarSelect.vue") },
  { path: "/carAdd", name: "carAdd", component: () => import("./vehicles/CarAdd.vue") },
  { path: "/carFleet", name: "carFleet", component: () => import("./vehicles/CarFleet.vue") },
  { path: "/realVideo", name: "realVideo", meta: video, component: () => import("./live/RealVideo.vue") },
  { path: "/videoReplay", name: "videoReplay", meta: video, component: () => import("./media/VideoReplay.vue") },
  { path: "/videoReplay/playList", name: "playList", meta: video, component: () => import("./media/PlayList.vue") },
  { path: "/videoReplay/playVideo", name: "playVideo", meta: video, component: () => import("./media/PlayVideo.vue") },
  { path: "/business", name: "Business", component: () => import("./media/BusinessView.vue") },
  { path: "/rtl", name: "rtl", component: () => import("./position/RtlView.vue") },
  { path: "/positionCalib", name: "positionCalib", component: () => import("./position/PositionCalib.vue") },
  { path: "/trackPlay", name: "trackPlay", component: () => import("./track/TrackPlayView.vue") },
  { path: "/trackPlayMap", name: "trackPlayMap", component: () => import("./track/TrackPlayMapView.vue") },
  { path: "/trackPlayTable", name: "trackPlayTable", component: () => import("./track/TrackPlayTableView.vue") },
];
