// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useAppStore } from "../edition/appStore.ts";
import { router } from "../edition/routes.ts";
import { loadTexts, t } from "../texts.ts";
import FunctionSearch from "./FunctionSearch.vue";

const page = "#src-pagesE-views-function-index-";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
  setActivePinia(createPinia());
});

test("The search finds what the operations page offers and opens it", async () => {
  // The search works on the functions left in the store, so the full menu is put there before the
  // component is mounted.
  useAppStore().SET_FILTER_FUNC(router);
  const { tap, type, texts } = mounted(FunctionSearch);
  const reason = () => texts("#pages-components-DataEmpty-lang-empty-text");
  const search = (text: string) => type(`${page}input-search`, text).then(() => tap(`${page}btn-search`));

  await type(`${page}input-search`, "bsd");
  // Typing alone starts no search, and before the first search no reason for an empty list is
  // shown.
  expect(reason()).toEqual([]);
  await search("bsd");
  expect(texts(".entry")).toEqual(["BSD1", "BSD2", "BSD3", "BSD4"]);
  // A part of the title is enough, and case doesn't matter.
  await search("position cal");
  await tap(`${page}btn-function-0-0`);
  expect(phone.moves).toEqual(["navigateTo /pagesG/views/webView/index?path=positionCalib"]);
  await search("hod");
  await tap(`${page}btn-function-0-0`);
  expect(phone.moves.at(-1)).toBe("navigateTo /pagesB/views/webView/index?path=HODCanvas@dsm2@remote");

  await tap(`${page}btn-clear`);
  // Clearing empties the field but leaves the last results standing.
  expect(texts(".entry")).toEqual(["HOD"]);
  await tap(`${page}btn-search`);
  expect(reason()).toEqual([]);
  await search("no such thing");
  // The empty search gave `function.msg2` and the fruitless one `function.msg1`. Only the latter
  // also appears in the page, since the former left the old results in place.
  expect(phone.toasts).toEqual([t("function.msg2"), t("function.msg1")]);
  expect(reason()).toEqual([t("function.msg1")]);
});
