// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openOnlinePage } from "../../test/onlinePage.ts";
import { useOnlineUserStore } from "./host/userStore.ts";
import { carApi } from "./platform/carApi.ts";

test("the shell's message ends the mask and leads to a login, with which the platform answers", async () => {
  const page = await openOnlinePage("");
  expect(page.text()).toContain("home");
  expect(page.toast()).toBeUndefined();
  expect(useOnlineUserStore().loginWsUrl).toBe("ws://127.0.0.1:8337/ws");
  expect(await carApi.getCarTree({ treeNodeArray: [{ id: 2 }] })).toMatchObject([{ text: "Aktau tankers" }, {}]);
});
