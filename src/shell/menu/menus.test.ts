/*
 * Checks which entries the home and operations menus offer for a given state, and the search,
 * titles and pictures that depend on them. Two base states, one at a recorder and one through the
 * platform, are spread into each case with just the differing fields. `menus` is a pure function
 * of that state, so neither stores nor a phone are needed. The texts are loaded once for the whole
 * run, so a test that changes the language has to set it back.
 */
import { existsSync } from "node:fs";
import { beforeAll, expect, test } from "vitest";
import { router, routerInstall, wifiArray } from "../edition/routes.ts";
import { menuTitle } from "../edition/titles.ts";
import { loadTexts } from "../texts.ts";
import { type MenuState, menus } from "./menus.ts";
import { searchFunctions } from "./search.ts";

beforeAll(() => loadTexts("en"));

const wifi: MenuState = { appType: 1, functionList: [], permitInfo: "", permissionSwitch: true, languageCode: "en" };
const online: MenuState = { ...wifi, appType: 3 };

// Results keep the order of the menu, so 05, 02 gives "02 05". Ids are compared as whole strings:
// a reported "10" doesn't offer 010. Entry 403 is bound to a language, so it is missing in English
// even where it is permitted or reported.
test.each<[string, MenuState, string]>([
  ["Wi-Fi, nothing reported yet", wifi, "09 02 05 010"],
  ["Wi-Fi, what the recorder reports", { ...wifi, functionList: ["05", "02", "10"] }, "02 05"],
  [
    "Wi-Fi, switched off in the editor",
    { ...wifi, functionList: ["02", "05", "09", "010"], permitInfo: "02,09" },
    "09 02",
  ],
  [
    "Wi-Fi without the permission switch",
    { ...wifi, functionList: ["02", "05"], permitInfo: "02", permissionSwitch: false },
    "02 05",
  ],
  ["online, neither permits nor functions", online, ""],
  ["online without the permission switch", { ...online, permissionSwitch: false }, "02 03 04 05"],
  ["online, permits before a vehicle is chosen", { ...online, permitInfo: "03,05,403" }, "03 05"],
  ["online, functions before the permits are known", { ...online, functionList: ["02", "403"] }, "02"],
  ["online, permits and functions", { ...online, functionList: ["02", "03"], permitInfo: "03,05" }, "03"],
  ["the driving record is offered in Chinese", { ...online, permitInfo: "05,403", languageCode: "zh-Hans" }, "05 403"],
])("home menu: %s", (_, state, shown) => {
  expect(
    menus(state)
      .home.map((entry) => entry.funcId)
      .join(" "),
  ).toBe(shown);
});

// Spaces part the entries of a group and "|" the groups. Through the platform an entry must be
// both reported and permitted: 36 lacks the permit and 31 the report, so 23 and 203 remain. Unlike
// the home menu, this one offers nothing online without permits. At a recorder 203 is dropped even
// when reported.
test.each<[string, MenuState, string]>([
  ["Wi-Fi, by the recorder alone", { ...wifi, functionList: ["211_49", "203", "23"] }, "23|211_49"],
  ["Wi-Fi, switched off in the editor", { ...wifi, functionList: ["23", "36", "20"], permitInfo: "20,36" }, "36|20"],
  [
    "online, permits and functions",
    { ...online, functionList: ["23", "203", "36"], permitInfo: "203,23,31" },
    "23|203",
  ],
  ["online, permits before the functions are known", { ...online, permitInfo: "36,23,20" }, "23 36|20"],
  ["online, functions without permits", { ...online, functionList: ["23", "36"] }, ""],
])("operations menu: %s", (_, state, shown) => {
  const groups = menus(state).operations.map((group) => group.children.map((entry) => entry.funcId).join(" "));
  expect(groups.join("|")).toBe(shown);
});

test("while nothing is known, the operations menu offers all that a recorder may have, and through the platform nothing", () => {
  expect(menus(online).operations).toEqual([]);
  const all = router.flatMap((group) => group.children);
  const offered = menus(wifi).operations.flatMap((group) => group.children);
  // Comparing whole entries also fixes their order; 203 is left out because it needs the platform.
  expect(offered).toEqual(all.filter((entry) => entry.funcId !== "203"));
});

test("the search finds offered functions by a part of their name, under their groups", () => {
  const { operations } = menus({ ...wifi, functionList: ["117_3", "117_5", "211", "605"] });
  const found = (text: string) =>
    searchFunctions(text, operations).map((group) => [group.title, ...group.children.map((entry) => entry.title)]);
  // The blank at the end is ignored. BSD2 and BSD4 aren't found, because the search sees only what
  // `menus` offered for this state.
  expect(found("bsd ")).toEqual([["Calibration", "BSD1", "BSD3"]]);
  // Equal titles in different groups stay apart, each under its own group.
  expect(found("SERIAL port")).toEqual([
    ["Serial devices", "Serial ports"],
    ["MX740", "Serial ports"],
  ]);
  expect(found("camera")).toEqual([]);
});

test("titles follow the language that is in use, and edition 3 has its own name for the driver monitor", async () => {
  expect([menuTitle("DSM", 11), menuTitle("DSM", 3), menuTitle("ADAS", 3)]).toEqual(["DSM", "DMS", "ADAS"]);
  await loadTexts("ru");
  // `router` was imported once, so its titles must be worked out when they are read and not when
  // the module loads.
  expect(router[0]?.title).toBe("Основные настройки");
  await loadTexts("en");
  expect(router[0]?.title).toBe("Basic settings");
});

test("every entry has its picture", () => {
  const entries = [...wifiArray, ...routerInstall, ...router.flatMap((group) => group.children)];
  // Collecting the entries without a picture, rather than checking one by one, makes a failure
  // list them all at once.
  const missing = entries.filter(
    ({ icon }) => !existsSync(new URL(`../kit/pictures/menu/${icon}.svg`, import.meta.url)),
  );
  expect(missing).toEqual([]);
});
