// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { useUserStore } from "../platform/userStore.ts";
import { loadTexts } from "../texts.ts";
import Toolbar from "./Toolbar.vue";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("The bottom bar replaces the page and keeps the selection", async () => {
  const { tap, find } = mounted(Toolbar);
  await tap("#src-components-Toolbar-btn-item-1");
  // The move is a `redirectTo`, so switching between the bar's pages doesn't pile them up on the
  // page stack.
  expect([phone.moves, useUserStore().toolbarTarget]).toEqual([["redirectTo /pages/operations/index"], "operation"]);
  // `find` throws when nothing matches, so this call is itself the check that the tapped item is
  // marked as selected.
  find("#src-components-Toolbar-icon-selected-1");
});
