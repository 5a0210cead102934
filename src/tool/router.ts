import { createMemoryHistory, createRouter } from "vue-router";

/**
 * Kept in memory, so the page's address, which holds the start query, never changes. Paths match in any letter case.
 * The pages use the router, so it doesn't know them: `addRoutes` brings them at the start.
 */
export const router = createRouter({ history: createMemoryHistory(), routes: [], scrollBehavior: () => ({ top: 0 }) });
