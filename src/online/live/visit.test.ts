// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";

test("the first pictures wait for the stops that the shell and closed pages still have under way", async () => {
  fakeRtc();
  const page = await openOnlinePage("/");
  let arrive = (_: boolean) => {};
  vi.mocked(phoneNetwork.requestsTo).mockReturnValue(
    new Promise((resolve) => {
      arrive = resolve;
    }),
  );
  await page.router.push("/realVideo");
  await page.pass(3000);
  expect(page.asked).not.toContain("StartPreviewDeviceVideoV2");
  arrive(true);
  await page.pass();
  expect(page.asked).toContain("StartPreviewDeviceVideoV2");
});
