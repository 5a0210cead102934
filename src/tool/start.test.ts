// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { expect, test } from "vitest";
import { createApp } from "vue";
import { parseStartQuery } from "../protocol/startQuery.ts";
import { router } from "./router.ts";
import { openStartPage } from "./start.ts";
import { startQuery } from "./startQuery.ts";

test.each([
  ["?hash=wifiAp&la=en", ["/WifiAp"]],
  ["", ["/"]],
  ["?la=en", []],
  ["?hash=unknown", []],
])("the address with the query %j opens %j", async (query, paths) => {
  setActivePinia(createPinia());
  router.clearRoutes();
  Object.assign(startQuery, { hash: undefined }, parseStartQuery(`http://h/tool.html${query}`));
  await openStartPage(createApp({}));
  expect(router.currentRoute.value.matched.map(({ path }) => path)).toEqual(paths);
});
