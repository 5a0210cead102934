// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { expect, test } from "vitest";
import { router } from "./router.ts";
import { addRoutes } from "./routes.ts";
import { openStartPage } from "./start.ts";
import { parseStartQuery, startQuery } from "./startQuery.ts";

addRoutes();

test.each([
  ["?hash=wifiAp&la=en", ["/WifiAp"]],
  ["", ["/"]],
  ["?la=en", []],
  ["?hash=unknown", []],
])("the address with the query %j opens %j", async (query, paths) => {
  setActivePinia(createPinia());
  Object.assign(startQuery, { hash: undefined }, parseStartQuery(`http://h/tool.html${query}`));
  await openStartPage();
  expect(router.currentRoute.value.matched.map(({ path }) => path)).toEqual(paths);
});
