import { createMemoryHistory, createRouter } from "vue-router";
import { routes } from "./routes.ts";

/** Kept in memory, so the page's address, which holds the start query, never changes. Paths match in any letter case. */
export const router = createRouter({
  history: createMemoryHistory(),
  routes: routes.map(([path, label, page]) => ({
    path,
    component: page ?? (() => import("./UnbuiltPage.vue")),
    meta: { label },
  })),
});
