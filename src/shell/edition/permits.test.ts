/*
 * Runs the permit helpers on the real function tables rather than on samples, so an edit to those
 * tables can fail here too. It covers picking rows by id, flattening groups, the search bar's
 * decision and switching rows by permit. The operations menu is compared with the permission
 * editor's table, which keeps the two in step.
 */
import { expect, test } from "vitest";
import { homeFuncs, matanceFuncs } from "./functions.ts";
import {
  filterByPermitIds,
  getOneArr,
  getValidPermissions,
  isPermissionAndOption,
  updateCheckedByPermit,
  updateCheckedByPermitIds,
} from "./permits.ts";
import { router } from "./routes.ts";

const ids = (rows: { funcId: string }[]) => rows.map((row) => row.funcId);

test("permits and function ids pick rows, and groups without rows go", () => {
  expect(ids(filterByPermitIds(homeFuncs, [30005, 30008]))).toEqual(["02", "05"]);
  expect(ids(filterByPermitIds(homeFuncs, ["09", "010", "10"], "funcId"))).toEqual(["09", "010"]);
  // Ids are compared strictly, so the text 30012 misses the number 30012, and the emptied groups
  // drop out.
  expect(filterByPermitIds(matanceFuncs, ["30012"])).toEqual([]);

  const granted = filterByPermitIds(matanceFuncs, [30012]);
  expect(granted.map((group) => ids(group.children))).toEqual([
    ["23", "340"],
    ["341", "343"],
  ]);
  expect(getValidPermissions(["05", "02", "404"], ["02", "03", "05"])).toEqual(["05", "02"]);
});

test("every function of the operations menu has its place in the permission editor", () => {
  const menu = router.flatMap((group) => ids(group.children));
  expect(ids(getOneArr(matanceFuncs)).sort()).toEqual(menu.sort());
});

test.each([
  ["03", "", true, true],
  ["03", "02", true, false],
  ["03", "02,03", true, true],
  ["03", "02", false, true],
  ["02", "02", true, false],
])("search bar function %s with the permits '%s' and the switch %s: %s", (funcId, permitInfo, withPermits, shown) => {
  expect(isPermissionAndOption(funcId, permitInfo, ["00", "01", "03"], withPermits)).toBe(shown);
});

test("functions that share a permit are switched together, in a copy", () => {
  // The later change to a permit wins, so true followed by false switches its four rows off.
  const off = updateCheckedByPermit(matanceFuncs, [
    { permitId: 30012, checked: true },
    { permitId: 30012, checked: false },
  ]);
  const switchedOff = (tree: typeof matanceFuncs) => ids(getOneArr(tree).filter((row) => !row.checked));
  expect(switchedOff(off)).toEqual(["23", "340", "341", "343"]);
  expect(switchedOff(matanceFuncs)).toEqual([]);

  // Rows without a permit id keep their state, which is why 09 and 010 stay checked.
  const home = updateCheckedByPermitIds(homeFuncs, [30006]);
  expect(ids(home.filter((row) => row.checked))).toEqual(["03", "09", "010"]);
});
