import type { RouteRecordRaw } from "vue-router";

/** The pages that keep their form while another one is open, by the name that they give in `defineOptions`. */
export const KEPT_ALIVE = ["videoReplay", "trackPlay", "carAdd"];

/** Each page is loaded when it is first opened. */
export const routes: RouteRecordRaw[] = [{ path: "/", name: "home", component: () => import("./HomePage.vue") }];
