import { onTestFinished, test } from "vitest";
import { openEntry, openPage, startProduct } from "../../../test/browser.ts";
import { startSamplePlatform } from "../../sample/platform/platform.ts";

test("a link with a one-time code chooses its vehicle, and the tool logs in by itself", async () => {
  const { url } = await startProduct();
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  for (const user of platform.users) platform.loginCodes.set(user.userName, user);

  const page = await openPage("about:blank");
  // The default server is the one that knows the code.
  await page.addInitScript((port) => {
    Object.defineProperty(document, "cookie", { value: `platform-${location.port}=127.0.0.1:${port}` });
  }, platform.port);
  const key = JSON.stringify({ code: "manager", deviceId: "137 BMF 02" });
  await page.goto(`${url}#pages/jump/jump?key=${encodeURIComponent(key)}`);
  await page.getByText("137 BMF 02").waitFor();
  const tool = await openEntry(page, "Mobile data");
  await tool.getByLabel("Access point").waitFor();
});
