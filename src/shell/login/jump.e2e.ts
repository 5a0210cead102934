import { test } from "vitest";
import { openEntry, startProduct } from "../../../test/browser.ts";
import { openPageWithPlatform } from "../../../test/ownPlatform.ts";

test("a link with a one-time code chooses its vehicle, and the tool logs in by itself", async () => {
  const { url } = await startProduct();
  // The default server is the one that knows the code.
  const { page, platform } = await openPageWithPlatform();
  for (const user of platform.users) platform.loginCodes.set(user.userName, user);
  // The platform finds this one too, and first.
  Object.assign(platform.vehicles[0] ?? {}, { deviceName: "137 BMF 021" });

  const key = JSON.stringify({ code: "manager", deviceId: "137 BMF 02" });
  await page.goto(`${url}#pages/jump/jump?key=${encodeURIComponent(key)}`);
  await page.getByText("137 BMF 02", { exact: true }).waitFor();
  const tool = await openEntry(page, "Mobile data");
  await tool.getByLabel("Access point").waitFor();
});
