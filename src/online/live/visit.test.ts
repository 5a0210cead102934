// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";

// Both waits are tested with one page: pictures are held back by former picture stops, calls by
// former call stops.
test("the first pictures and the first call wait for the stops that the shell and closed pages still have under way", async () => {
  fakeRtc();
  const page = await openOnlinePage("/");
  // Keeps the way to answer each service's stops under its name, so that the test decides when
  // they arrive.
  const arrive: Record<string, (were: boolean) => void> = {};
  vi.mocked(phoneNetwork.requestsTo).mockImplementation(
    (service) =>
      new Promise((resolve) => {
        arrive[service] = resolve;
      }),
  );
  await page.router.push("/realVideo");
  // The start must still be held back after 3000, so the longest wait for a stop has to be longer
  // than that.
  await page.pass(3000);
  expect(page.asked).not.toContain("StartPreviewDeviceVideoV2");
  arrive.StopPreviewDeviceVideo?.(true);
  await page.pass();
  expect(page.asked).toContain("StartPreviewDeviceVideoV2");

  await page.tap("-speaker-bottom");
  // The picture stops have arrived by now, but a call waits for `StopVoip` alone.
  await page.pass(3000);
  expect(page.asked).not.toContain("StartVoip");
  arrive.StopVoip?.(true);
  await page.pass();
  expect(page.asked).toContain("StartVoip");
});
