/*
 * Drives the product in a browser against a test recorder, reached directly or through a platform,
 * and checks that the calibration mode never outlasts the page that switched it on. The mode is
 * read from the recorder itself, where 2 means calibrating and 0 ended, followed by the camera's
 * number. As commands take time to arrive, the tests poll for it. Order matters in them: the mode
 * has to be on before the page is left or the link is cut.
 */
import { expect, inject, test, vi } from "vitest";
import {
  almostLeave,
  chooseVehicle,
  logInToPlatform,
  logInToRecorder,
  openEntry,
  openPage,
  pressBack,
  startProduct,
} from "../../../../test/browser.ts";
import { openPageWithPlatform } from "../../../../test/ownPlatform.ts";

test("a finger scrolls the options on the turned page, and the phone's Back key closes them, then ends the calibration mode", async () => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url, { hasTouch: true });
  await logInToRecorder(page);
  const tool = await openEntry(page, "BSD1");
  const mode = () => recorder.vehicle.query("$BSDCALIBMODE");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,3;");

  await tool.getByRole("button", { name: "Settings", exact: true }).click();
  const rows = tool.locator("[id$=option-popup] .rows");
  await rows.hover();
  // Raw touch events are sent so that the browser does the scrolling itself. The page is turned,
  // so a finger that moves along x, from 100 to 320, has to scroll the rows along their height.
  const session = await page.context().newCDPSession(page);
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x: 100, y: 600 }] });
  for (let x = 120; x < 330; x += 20)
    await session.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [{ x, y: 600 }] });
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await expect.poll(() => rows.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(100);

  await pressBack(page);
  await rows.waitFor({ state: "hidden" });
  // The first Back press was used up by the panel, so the mode must still be on; the second one
  // leaves the page.
  expect(mode()).toBe("$BSDCALIBMODE,2,3;");
  await pressBack(page);
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,3;");
});

test("calibration ends after the link was lost as well, and with a reload of the page; it goes on where the page stays", async () => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url);
  await logInToRecorder(page);
  const mode = () => recorder.vehicle.query("$BSDCALIBMODE");
  const tool = await openEntry(page, "BSD1");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,3;");
  await tool.locator(".van-toast--loading").waitFor({ state: "hidden" });
  // A silent recorder misses the command that ends the mode, so it stays at 2 although the page is
  // gone. It has to answer again before the cut, so that the command can be made up for over the
  // new link.
  recorder.silent = true;
  await tool.locator("[id$=btn-return]").click();
  await page.locator("iframe").waitFor({ state: "detached" });
  expect(mode()).toBe("$BSDCALIBMODE,2,3;");
  recorder.silent = false;
  recorder.cut();
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,3;");

  await openEntry(page, "BSD2");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,4;");
  // Watched from here on, so that the switching on above isn't among the calls. Almost leaving
  // ends the mode, and staying switches it on again.
  const set = vi.spyOn(recorder.vehicle, "set");
  await almostLeave(page);
  await expect.poll(() => set.mock.calls).toEqual([["$BSDCALIBMODE,0,4"], ["$BSDCALIBMODE,2,4"]]);
  await page.reload();
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,4;");
});

test("through the platform a hidden page and the Back key end the calibration mode, also after the connection was lost", async () => {
  const { page, platform } = await openPageWithPlatform();
  await page.goto(inject("url"));
  await logInToPlatform(page);
  await chooseVehicle(page);
  const tool = await openEntry(page, "BSD1");
  const vehicle = platform.vehicles.find(({ deviceName }) => deviceName === "137 BMF 02");
  const mode = () => vehicle?.recorder.query("$BSDCALIBMODE");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,3;");

  for (const [hidden, expected] of [
    [true, 0],
    [false, 2],
  ] as const) {
    await tool.evaluate((value) => {
      // The own property hides the browser's read-only one, and it must be configurable because
      // the second round defines it again.
      Object.defineProperty(document, "hidden", { value, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }, hidden);
    await expect.poll(mode).toBe(`$BSDCALIBMODE,${expected},3;`);
  }
  const set = vi.spyOn(Object(vehicle?.recorder), "set");
  await almostLeave(page);
  await expect.poll(() => set.mock.calls).toEqual([["$BSDCALIBMODE,0,3"], ["$BSDCALIBMODE,2,3"]]);

  await pressBack(page);
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,3;");

  await page.locator("iframe").waitFor({ state: "detached" });
  await openEntry(page, "BSD2");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,4;");
  // The connection is lost before Back is pressed, so the mode can end only once the page has
  // reconnected.
  platform.cut();
  await pressBack(page);
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,4;");
});
