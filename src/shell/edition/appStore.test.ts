/*
 * Checks against a fake phone what the store takes over at launch, what it passes on to the tab
 * bar, and which stored keys outlast a change of user.
 */
import { createPinia, setActivePinia } from "pinia";
import { expect, test } from "vitest";
import { version } from "../../../package.json";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { useAppStore } from "./appStore.ts";

test("The launch lays the edition's look into the store", () => {
  const phone = useFakePhone();
  setActivePinia(createPinia());
  const app = useAppStore();
  app.setCustomApp();
  expect(app.window).toMatchObject({ themeColor: "#2979ff", appType: 1 });
  expect(app.window.customAppInfo).toMatchObject({
    versionNum: version,
    meLogoBgColor: "#2979ff",
    commonOpen: ["00", "01", "03", "06", "07", "08"],
    tabBarList: [],
  });

  // The edition brings no tabs, so `initTheme` would have no icons to hand to the phone. One is
  // put in by hand.
  app.window.customAppInfo.tabBarList = [{ iconPath: "a", selectedIconPath: "b" }];
  app.initTheme();
  expect(phone.tabs).toEqual([{ iconPath: "a", selectedIconPath: "b" }]);
});

test("Another user starts without the last one's favourites, history and tree", () => {
  const phone = useFakePhone();
  setActivePinia(createPinia());
  // The search history is stored as "storage_searchList", although the store removes it under the
  // name "searchList".
  for (const key of ["collectInfo", "storage_searchList", "allTreeNode", "hapticEnabled"]) phone.stored.set(key, "[]");
  useAppStore().removeStorage();
  expect([...phone.stored.keys()]).toEqual(["hapticEnabled"]);
});
